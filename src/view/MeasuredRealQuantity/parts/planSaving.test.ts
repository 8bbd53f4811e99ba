import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { useRecordSending } from '@/components/form/sending'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { MeasurePointsService } from '@/services/measuredQuantity/pointsService'
import type { StoredCounts } from '@/services/measuredQuantity/points'
import type { MeasuredPlan } from './measuredPlan'
import { closeAndReloadOpener, useMeasuredPlanSaving } from './planSaving'

vi.mock('@/services/measuredQuantity/storedRecord', async (original) => ({
  ...(await original<object>()),
  fetchStoredMeasure: () => Promise.resolve(typed),
}))
vi.mock('@/services/measuredQuantity/planPoints', () => ({ queueMeasurement: () => Promise.resolve() }))

const counts = { MeasureItemID: 'wall', MeasureItemName: '墙', Total: 7, Burst: 1, PassRate: 6 / 7 }
const typed: StoredCounts = { MeasureDetailList: [counts], MeasurePointsDetailList: [] }

it('a double tap on the save button asks only once about mobile data', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.CELLULAR
  const question = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
  const plan = {
    contents: { value: { childItems: [{}] } },
    entry: { close() {} },
    collectOutgoing: () => Promise.resolve(),
    mustWait: () => Promise.resolve(false),
  } as unknown as MeasuredPlan
  const { save, isAsking } = effectScope().run(() =>
    useMeasuredPlanSaving(plan, useRecordSending(), { path: '', key: 1 }),
  )!
  await Promise.all([save(), save()])
  expect([question.mock.calls.length, isAsking.value]).toEqual([1, true])
})

it('going back while the points are being sent reloads the previous page', async () => {
  const send = vi.spyOn(MeasurePointsService, 'SaveMeasure').mockReturnValue(new Promise(() => {}))
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
  const tell = vi.spyOn(NativeUtil, 'triggerIn').mockReturnValue(undefined)
  const plan = {
    record: () => ({ MeasureDetailList: [] }),
    keepSent: () => Promise.resolve(),
  } as unknown as MeasuredPlan
  const { confirm } = effectScope().run(() =>
    useMeasuredPlanSaving(plan, useRecordSending({ done: closeAndReloadOpener('parts') }), { path: 'parts', key: 1 }),
  )!
  void confirm()
  await vi.waitUntil(() => send.mock.calls.length)
  pressBack()
  await vi.waitUntil(() => tell.mock.calls.length)
  expect(tell.mock.calls).toEqual([['parts', EventUtil.ENUMS.REFRESH_LIST, undefined]])
})

it.each(['WIFI', 'OFFLINE'] as const)('points replace typed counts only if the user agrees: %s', async (network) => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK[network]
  const send = vi.spyOn(MeasurePointsService, 'SaveMeasure').mockRejectedValue(new Error('cut'))
  const ask = vi.spyOn(NativeUI, 'showDialog').mockReset().mockResolvedValueOnce(0).mockResolvedValueOnce(1)
  const done = vi.fn()
  const plan = {
    contents: { value: { childItems: [{}] } },
    entry: { close() {} },
    collectOutgoing: () => Promise.resolve(),
    mustWait: () => Promise.resolve(false),
    record: () => ({ MeasureDetailList: [counts] }),
    storedCounts: () => Promise.resolve(typed),
    keepSent: () => Promise.resolve(),
  } as unknown as MeasuredPlan
  const { save, isAsking, confirm } = effectScope().run(() =>
    useMeasuredPlanSaving(plan, useRecordSending({ done }), { path: '', key: 1 }),
  )!
  const results = []
  for (let attempt = 0; attempt < 2; attempt++) {
    send.mockClear()
    await save()
    if (isAsking.value) await confirm()
    isAsking.value = false
    results.push(send.mock.calls.length + done.mock.calls.length)
  }
  expect([results, ask.mock.calls.map(([title]) => title)]).toEqual([
    [0, 1],
    ['重新填报', '重新填报'],
  ])
})
