import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, effectScope } from 'vue'
import { routeLocationKey } from 'vue-router'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { exposeLoginEndHandlers } from '@/app/loginEnd'
import { useRecordSending } from '@/components/form/sending'
import { NativeUtil } from '@/native'
import type { MeasureItem } from '@/services/measuredQuantity'
import type { MeasurePlanContents } from '@/services/measuredQuantity/planPoints'
import { MEASURED_POINT_STATUS } from '@/services/measuredQuantity/points'
import { MeasurePointsService } from '@/services/measuredQuantity/pointsService'
import { type MeasuredPlan as Plan, type MeasuredPlanTarget, useMeasuredPlan } from './measuredPlan'
import MeasuredPlan from './MeasuredPlan.vue'
import { useMeasuredPlanSaving } from './planSaving'

const { saveMeasuredPointDrafts, deleteMeasuredPointDrafts } = vi.hoisted(() => ({
  saveMeasuredPointDrafts: vi.fn(() => Promise.resolve()),
  deleteMeasuredPointDrafts: vi.fn(() => Promise.resolve()),
}))

const known = { MeasureID: null, detailIds: new Map(), pointIds: new Map(), draftKeys: new Map(), seen: [] }
const contents = { childItems: [{}], planned: [], points: [], unsent: [], known } as unknown as MeasurePlanContents
vi.mock('@/services/measuredQuantity/planPoints', async (original) => ({
  ...(await original<object>()),
  readMeasureSubItems: () => Promise.resolve([{ MeasureItemID: 's', MeasureItemName: '垂直度' }]),
  readMeasurePlan: () => Promise.resolve(contents),
  mustQueueMeasuredPoints: () => Promise.resolve(false),
  saveMeasuredPointDrafts,
  deleteMeasuredPointDrafts,
}))

vi.mock('@/services/measuredQuantity/storedRecord', async (original) => ({
  ...(await original<object>()),
  fetchStoredMeasure: () => Promise.resolve(null),
}))

beforeEach(() => {
  saveMeasuredPointDrafts.mockReset().mockResolvedValue()
})

it('while the points are being sent, the plan is blocked and the panel of sub-items is closed', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  let fail = () => {}
  vi.spyOn(MeasurePointsService, 'SaveMeasure').mockReturnValue(
    new Promise((_, reject) => {
      fail = () => reject(new Error('cut'))
    }),
  )
  NativeUtil.createNativeTitleView()
  const root = document.createElement('div')
  const app = createApp(MeasuredPlan, { target: { selectRoomArr: {}, selectMeasureItem: {} }, party: 1 }).provide(
    routeLocationKey,
    { query: {} } as never,
  )
  app.config.warnHandler = () => undefined
  app.mount(root)
  const isOpen = () => [!root.querySelector('.measured')!.hasAttribute('inert'), root.querySelector('section') !== null]
  const tapTitle = () => memoryPhone.current.natives[0]!.clicks.forEach((click) => click())
  tapTitle()
  await vi.waitFor(() => expect(isOpen()).toEqual([true, true]))
  EventUtil.trigger(EventUtil.ENUMS.MENU_BUTTON)
  await vi.waitFor(() => expect(root.querySelector('van-dialog')!.getAttribute('show')).toBe('true'))
  root.querySelector('van-dialog')!.dispatchEvent(new Event('confirm'))
  tapTitle()
  await vi.waitFor(() => expect(isOpen()).toEqual([false, false]))
  fail()
  await vi.waitFor(() => expect(isOpen()).toEqual([true, false]))
  app.unmount()
})

const other = [{ MeasureItemID: 'o', MeasureItemName: '平整度' }] as MeasureItem[]

async function measureOne(isLeaving = false) {
  const scope = effectScope()
  const plan = scope.run(() => {
    const target = { selectRoomArr: {}, selectMeasureItem: {} } as MeasuredPlanTarget
    const opened = useMeasuredPlan(target, 1, () => isLeaving)
    useMeasuredPlanSaving(opened, useRecordSending(), { path: '', key: 1 })
    return opened
  })!
  await plan.open()
  plan.entry.points = [{ left: 30, top: 45, Status: MEASURED_POINT_STATUS.GOOD, list: [] }]
  return { plan, scope }
}

it.each<[string, (plan: Plan) => unknown, { isLeaving?: boolean; times: number }]>([
  ['pauses', () => vi.advanceTimersByTimeAsync(500), { times: 1 }],
  ['pauses while the points are being sent', () => vi.advanceTimersByTimeAsync(500), { isLeaving: true, times: 0 }],
  ['goes on with another sub-item', (plan) => plan.show(other), { times: 1 }],
  ['goes back', () => pressBack(), { times: 1 }],
  ['is signed out', () => memoryPhone.current.callForResult('loginEnds'), { times: 1 }],
])(
  'when the user %s, the points are saved on the phone, unless they are being sent',
  async (_, leave, { isLeaving, times }) => {
    exposeLoginEndHandlers()
    vi.useFakeTimers()
    const { plan, scope } = await measureOne(isLeaving)
    await leave(plan)
    await vi.advanceTimersByTimeAsync(0)
    vi.useRealTimers()
    scope.stop()
    expect(saveMeasuredPointDrafts).toHaveBeenCalledTimes(times)
    if (times)
      expect(saveMeasuredPointDrafts).toHaveBeenCalledWith(
        expect.objectContaining({ points: [expect.objectContaining({ left: 30, top: 45 })] }),
      )
  },
)

it('if the points can not be saved on the phone, they stay on the plan', async () => {
  const { plan, scope } = await measureOne()
  saveMeasuredPointDrafts.mockRejectedValue(new Error('full'))
  await plan.show(other)
  scope.stop()
  expect([plan.points.value.length, plan.chosen.value.includes(other[0]!), memoryPhone.toasts.at(-1)]).toEqual([
    1,
    false,
    '保存失败',
  ])
})

it('a point that is set by mistake and removed again leaves no draft, and no message that it is not sent', async () => {
  const { plan, scope } = await measureOne()
  await plan.keep()
  plan.entry.points = []
  memoryPhone.toasts.length = 0
  pressBack()
  await vi.waitFor(() => expect(deleteMeasuredPointDrafts).toHaveBeenCalledOnce())
  await new Promise((resolve) => setTimeout(resolve))
  expect(memoryPhone.toasts).toEqual([])
  scope.stop()
})

it.each([
  [false, ['o', 's']],
  [true, ['o']],
])('the drafts of other sub-items are sent, too, unless the user sends one alone: %s', async (alone, expected) => {
  const { plan, scope } = await measureOne()
  const unsent = [{ MeasureItemID: 's', Total: 1 }]
  plan.contents.value = { ...contents, unsent } as unknown as MeasurePlanContents
  plan.chosen.value = other
  await plan.collectOutgoing(alone)
  scope.stop()
  expect(plan.record(1).MeasureDetailList.map(({ MeasureItemID }) => MeasureItemID)).toEqual(expected)
})
