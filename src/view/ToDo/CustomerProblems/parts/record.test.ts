import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../../tests/support/memoryPhone'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useHouseProblem } from './record'

const { problem, Pics, isReqSuccess, stored, deleted } = vi.hoisted(() => ({
  problem: { HomeCheckProblemID: 'p', Status: 1, RectificationID: 'me' },
  stored: vi.fn<() => object>(),
  deleted: vi.fn(),
  Pics: vi.fn<() => unknown>(),
  isReqSuccess: vi.fn<() => unknown>(),
}))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))
vi.mock('@/services/houseProblems', async (original) => ({
  ...(await original<object>()),
  HomeCheckProblemGetSingle: () =>
    Promise.resolve({
      problem,
      trackings: [
        { HomeProblemTrackingID: 'r', HomeProblemTrackingType: 3, Pics: Pics(), isReqSuccess: isReqSuccess() },
      ],
      unsent: [],
    }),
  storedHouseRecord: () => Promise.resolve(stored()),
  deleteRefusedHouseStep: deleted,
}))

beforeEach(() => {
  memoryPhone.reset()
  stored.mockReturnValue({ problem, trackings: [], unsent: [] })
})

it.each([
  ['http://a/1.jpg,http://a/2.jpg', 2],
  [['http://a/1.jpg', 'http://a/2.jpg'], 2],
  ['http://a/1.jpg,', 2],
  ['', 1],
  [null, 1],
  [[], 0],
])('a history entry whose `Pics` is %j shows %i pictures', async (pictures, count) => {
  Pics.mockReturnValue(pictures)
  const scope = effectScope()
  const { detail } = scope.run(() => useHouseProblem('p', true))!
  await vi.waitFor(() => expect(detail.data?.history[0]?.pictures).toHaveLength(count))
  scope.stop()
})

it.each([
  [true, undefined],
  [1, undefined],
  [false, 'r'],
  [null, 'r'],
])(
  'a reply with `isReqSuccess` %j can be sent to customer service again only if that is not true',
  async (success, unheard) => {
    isReqSuccess.mockReturnValue(success)
    const scope = effectScope()
    const { detail } = scope.run(() => useHouseProblem('p', true))!
    await vi.waitFor(() => expect(detail.data?.history[0]).toBeDefined())
    expect(detail.data!.history[0]!.undeliveredReplyId).toBe(unheard)
    scope.stop()
  },
)

it.each([
  ['the phone', false],
  ['the server', true],
])(
  'each step on a problem from %s opens its form with the problem, the last seen event and the source',
  async (_, onLine) => {
    memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', OrgModel: { id: 'firm' } }))
    const refusal = { HomeProblemTrackingID: 'r', HomeProblemTrackingType: 5, CreaterName: '客服', CreateTime: '' }
    stored.mockReturnValue({ problem, trackings: [refusal], unsent: [] })
    const open = vi.spyOn(NativeUtil, 'openPage').mockReturnValue(undefined as never)
    open.mockClear()
    const scope = effectScope()
    const { detail, actions } = scope.run(() => useHouseProblem('p', onLine))!
    await vi.waitFor(() => expect(detail.data).toBeDefined())
    for (const { run } of actions.value) void run()
    expect(open.mock.calls.map(([, query]) => query)).toMatchObject(
      [2, 7, 3].map((ProblemTrackingType) => ({ CheckProblemID: 'p', ProblemTrackingType, seen: 'r', onLine })),
    )
    scope.stop()
  },
)

it('a refused reply is shown with the reason, even if its problem is no longer on the phone', async () => {
  const refused = { saveLocalTime: 'k', HomeProblemTrackingType: 3, Content: '已修好', refusal: '已被处理' }
  stored.mockReturnValue({ problem: null, trackings: [], unsent: [refused] })
  const scope = effectScope()
  const { detail, removeRefused } = scope.run(() => useHouseProblem('p', false))!
  await vi.waitFor(() => expect(detail.data?.history).toMatchObject([{ text: '已修好', unsent: '提交失败：已被处理' }]))
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
  await removeRefused(refused as never)
  expect(deleted).not.toHaveBeenCalled()
  scope.stop()
})
