import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { EventUtil } from '@/app/events'
import { useHouseRecord } from './record'

const { Pics, isReqSuccess } = vi.hoisted(() => ({
  Pics: vi.fn<() => unknown>(),
  isReqSuccess: vi.fn<() => unknown>(),
}))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))
vi.mock('@/services/houseProblems', async (original) => ({
  ...(await original<object>()),
  HomeCheckProblemGetSingle: () =>
    Promise.resolve({
      problem: { Status: 1 },
      trackings: [
        { HomeProblemTrackingID: 'r', HomeProblemTrackingType: 3, Pics: Pics(), isReqSuccess: isReqSuccess() },
      ],
      unsent: [],
    }),
  storedHouseRecord: () => Promise.resolve({ problem: { Status: 1 }, trackings: [], unsent: [] }),
}))

const { NETWORK, ENUMS } = EventUtil
beforeEach(() => {
  NETWORK.NOW = NETWORK.WIFI
})

it.each([
  ['http://a/1.jpg,http://a/2.jpg', 2],
  [['http://a/1.jpg', 'http://a/2.jpg'], 2],
  ['http://a/1.jpg,', 2],
  ['', 1],
  [null, 1],
  [[], 0],
])('an entry with the pictures %j shows %i', async (pictures, count) => {
  Pics.mockReturnValue(pictures)
  const scope = effectScope()
  const { detail } = scope.run(() => useHouseRecord('p', true))!
  await vi.waitFor(() => expect(detail.data?.history[0]?.pictures).toHaveLength(count))
  scope.stop()
})

it.each([
  [true, undefined],
  [1, undefined],
  [false, 'r'],
  [null, 'r'],
])('a reply whose success the server writes as %j can be pushed again: %s', async (success, unheard) => {
  isReqSuccess.mockReturnValue(success)
  const scope = effectScope()
  const { detail } = scope.run(() => useHouseRecord('p', true))!
  await vi.waitFor(() => expect(detail.data?.history[0]).toBeDefined())
  expect(detail.data!.history[0]!.unheard).toBe(unheard)
  scope.stop()
})

it('one that a message names opens from the phone in a basement, and from the server once there is a network', async () => {
  NETWORK.NOW = NETWORK.OFFLINE
  const scope = effectScope()
  const { detail, actions } = scope.run(() => useHouseRecord('p', true))!
  await vi.waitFor(() => expect(detail.data).toMatchObject({ isAnswered: false, problem: { Status: 1 } }))
  expect(actions.value.map(({ text }) => text)).toEqual(['过程反馈'])
  NETWORK.NOW = NETWORK.WIFI
  EventUtil.trigger(ENUMS.NET_CHANGE)
  await vi.waitFor(() => expect(detail.data).toMatchObject({ isAnswered: true }))
  scope.stop()
})
