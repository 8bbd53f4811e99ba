import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { http } from '@/app/request'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { CheckItemService, INSPECTION_CLASS_STATUS, MEASURED_SCORING_TYPE } from '@/services/specialInspection'
import { useCheckItemResult } from './itemResult'
import type { CheckItemPageData } from './ways'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: { parent: 'batch', call: 'results' } }) }))

/** Returns the results that the server has. */
const readInspectionClassResults = vi.hoisted(() => vi.fn())
vi.mock('./classes', async (original) => ({ ...(await original<object>()), readInspectionClassResults }))

const { BACK_BUTTON } = EventUtil.ENUMS
const closed = vi.fn()
let scope: EffectScope
beforeEach(() => {
  memoryPhone.reset()
  vi.clearAllMocks()
  readInspectionClassResults.mockResolvedValue({})
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  http.defaults.adapter = () => Promise.reject(new Error('cut'))
  EventUtil.setDefaultHandler(BACK_BUTTON, closed)
  scope = effectScope()
})
afterEach(() => scope.stop())

it.each([
  ['nothing', () => undefined, 0],
  ['a verdict', ({ pass }: ReturnType<typeof useCheckItemResult>) => pass(), 1],
])('after entering %s, going back asks only if something would be lost', (_, enter, questions) => {
  const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  enter(scope.run(() => useCheckItemResult({ IsQualified: false, obj: {} } as CheckItemPageData))!)
  pressBack()
  expect([ask.mock.calls.length, closed.mock.calls.length]).toEqual([questions, 1 - questions])
})

it.each([
  ['is being sent', () => new Promise<never>(() => {})],
  ['may have arrived', () => Promise.reject(new Error('cut'))],
  ['is refused', () => Promise.reject(Object.assign(new Error(), { data: { State: 2 }, message: undefined }))],
])('going back when a result %s reloads the batch', async (_, answer) => {
  vi.spyOn(CheckItemService, 'InspectionBatchRegistrationScore').mockImplementation(answer)
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
  const tell = vi.spyOn(NativeUtil, 'triggerIn').mockReturnValue(undefined)
  const { pass, save } = scope.run(() => useCheckItemResult({ obj: {} } as CheckItemPageData))!
  pass()
  void save()
  await vi.waitFor(() => expect(CheckItemService.InspectionBatchRegistrationScore).toHaveBeenCalled())
  await new Promise((resolve) => setTimeout(resolve))
  pressBack()
  await vi.waitUntil(() => closed.mock.calls.length)
  expect([closed.mock.calls.length, tell.mock.calls]).toEqual([1, [['batch', 'results', undefined]]])
})

it.each<[string, object[], number]>([
  ['no photo of his own', [], 0],
  ['a photo of his own', [{ FileUrl: 'mine.jpg' }], 1],
])(
  "a user who has taken over a colleague's result and has %s is asked about unsaved photos alone when he goes back",
  async (_, photos, questions) => {
    readInspectionClassResults.mockResolvedValue({
      InspectionBatchMeasureDetailList: [{ InspectionCheckItemID: 'wall', Total: 20, Burst: 1 }],
    })
    const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
    const item = { ScoringType: MEASURED_SCORING_TYPE, obj: { InspectionCheckItemID: 'wall' } } as CheckItemPageData
    const { entries, save } = scope.run(() => useCheckItemResult(item))!
    Object.assign(entries, { countNumber: '10', burstNumber: '0', measureImgList: photos })
    await save()
    expect(entries.countNumber).toBe('20')
    ask.mockClear()
    pressBack()
    expect([ask.mock.calls.length, closed.mock.calls.length]).toEqual([questions, 1 - questions])
  },
)

it.each([
  ['an inspector', {}, true],
  ['a user who is no inspector', { jurisdiction: false }, false],
  ['an inspector of a submitted class', { Status: INSPECTION_CLASS_STATUS.SUBMITTED }, false],
])('only an inspector of an open class can save a result: %s', (_, fields, canSave) => {
  const item = {
    IsOpenScore: true,
    jurisdiction: true,
    Status: INSPECTION_CLASS_STATUS.OPEN,
    obj: {},
    ...fields,
  } as CheckItemPageData
  expect(scope.run(() => useCheckItemResult(item))!.canSave).toBe(canSave)
})
