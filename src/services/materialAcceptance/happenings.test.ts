import { expect, it } from 'vitest'
import { assertStepNotLate } from '@/sync/seen'
import { eventsOfMaterialBatch, lastSeenMaterialBatchEventId } from './happenings'
import type { MaterialTrack } from './records'

const track = (MaterialAcceptanceType: number, CreateTime: string) =>
  ({ TrackingModel: { MaterialAcceptanceType, CreaterName: '高建军', CreateTime }, ImageList: null }) as MaterialTrack

it('a batch accepts a step, unless another user has taken one meanwhile', async () => {
  const arrival = track(1, '2026-03-02 08:00:00')
  const seen = lastSeenMaterialBatchEventId([arrival])
  const check = (tracks: MaterialTrack[]) =>
    assertStepNotLate(seen, () => Promise.resolve({ happened: eventsOfMaterialBatch(tracks) }))
  await check([arrival])
  await expect(check([arrival, track(2, '2026-03-02 09:00:00')])).rejects.toThrow('高建军已于03-02 09:00初验合格')
})
