import { expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { MATERIAL_TRACK_TYPE } from '@/services/materialAcceptance'
import { assertMaterialLinesUnchanged } from './countedLines'
import type { ShownMaterialBatch } from './materialRecord'

const read = vi.hoisted(() => vi.fn())
vi.mock('@/services/materialAcceptance', async (original) => ({
  ...(await original<object>()),
  getMaterialAcceptanceDetail: read,
}))

it('lines changed by a colleague are refused once, and then shown with the quantities that the user has counted', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const lines = (planned: Record<string, number>) =>
    Object.entries(planned).map(([MaterialAcceptanceItemID, EntryNumber]) => ({
      MaterialAcceptanceItemID,
      EntryNumber,
      ReceiptNumber: EntryNumber,
    }))
  const before = { sand: 36, steel: 12, tiles: 5, gone: 1 }
  const record = {
    model: { MaterialAcceptanceID: 'm' },
    items: lines(before),
    seen: lines(before),
    tracks: [],
  } as unknown as ShownMaterialBatch
  record.items[0]!.ReceiptNumber = 30
  record.items[1]!.ReceiptNumber = 11
  read.mockResolvedValue({
    MaterialAcceptanceModel: { Status: 1, UpdateName: '周敏' },
    ItemList: lines({ sand: 20, steel: 12, tiles: 4, added: 7 }),
  })
  await expect(assertMaterialLinesUnchanged(record)).rejects.toThrow('周敏')
  expect(record.items.map(({ ReceiptNumber }) => ReceiptNumber)).toEqual([30, 11, 4, 7])
  await expect(assertMaterialLinesUnchanged(record)).resolves.toBeUndefined()
})

it('a batch that was sent back is refused once, and its history then shows who sent it back', async () => {
  const record = {
    model: { MaterialAcceptanceID: 'm' },
    items: [],
    seen: [],
    tracks: [],
  } as unknown as ShownMaterialBatch
  const TrackingModel = {
    MaterialAcceptanceType: MATERIAL_TRACK_TYPE.SENT_BACK,
    CreaterID: 'x',
    CreaterName: '陈立群',
    CreateTime: '2026-03-02 08:00:00',
  }
  read.mockResolvedValue({
    MaterialAcceptanceModel: { Status: 1 },
    ItemList: [],
    TrackList: [{ TrackingModel, ImageList: null }],
  })
  await expect(assertMaterialLinesUnchanged(record)).rejects.toThrow('陈立群')
  expect(record.history).toHaveLength(1)
  await expect(assertMaterialLinesUnchanged(record)).resolves.toBeUndefined()
})
