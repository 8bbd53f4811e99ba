import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { useRecordSending } from '@/components/form/sending'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { MeasurePointsService } from '@/services/measuredQuantity/pointsService'
import type { MeasuredPlan } from './measuredPlan'
import { closeAndReloadOpener, useMeasuredPlanSaving } from './planSaving'

it('a double tap on the save button asks only once about mobile data', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.CELLULAR
  const question = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
  const plan = {
    contents: { value: { childItems: [{}] } },
    entry: { close() {} },
    mustWait: () => Promise.resolve(false),
  } as unknown as MeasuredPlan
  const { save, isAsking } = effectScope().run(() =>
    useMeasuredPlanSaving(plan, useRecordSending(), { path: '', key: 1 }),
  )!
  await Promise.all([save(), save()])
  expect([question.mock.calls.length, isAsking.value]).toEqual([1, true])
})

it('going back while the points are being sent reloads the previous page', async () => {
  vi.spyOn(MeasurePointsService, 'SaveMeasure').mockReturnValue(new Promise(() => {}))
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
  const tell = vi.spyOn(NativeUtil, 'triggerIn').mockReturnValue(undefined)
  const plan = { record: () => ({ MeasureModel: {} }), keepSent: () => Promise.resolve() } as unknown as MeasuredPlan
  const { confirm } = effectScope().run(() =>
    useMeasuredPlanSaving(plan, useRecordSending({ done: closeAndReloadOpener('parts') }), { path: 'parts', key: 1 }),
  )!
  void confirm()
  pressBack()
  await vi.waitUntil(() => tell.mock.calls.length)
  expect(tell.mock.calls).toEqual([['parts', EventUtil.ENUMS.REFRESH_LIST, undefined]])
})
