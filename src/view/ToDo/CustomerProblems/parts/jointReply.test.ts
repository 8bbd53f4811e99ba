import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { memoryPhone } from '../../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import type { List } from '@/components/list'
import { NativeUI } from '@/native/ui'
import type { HomeCheckProblemModel, StoredHouseFilter } from '@/services/houseProblems'
import { createRecordChangedSinceCheck, countAcceptedChanges } from '@/sync/changedHere'
import { useJointHouseReply } from './jointReply'

const { request, send, idsByBuilding, removed } = vi.hoisted(() => ({
  request: vi.fn<() => Promise<object>>(),
  send: vi.fn<(wish: { saveLocalTime: string; PostContent: object }) => Promise<unknown>>(),
  /** Ids of the problems in each building. */
  idsByBuilding: { '1#楼': ['leak', 'crack', 'door'], '2#楼': ['crack', 'window'] } as Record<string, string[]>,
  removed: vi.fn<(ids: readonly string[]) => Promise<void>>(),
}))
vi.mock('@/services/houseProblems', async (original) => ({
  ...(await original<object>()),
  HomeCheckProblemPendingRetest: send,
  deleteStoredHouseProblems: removed,
  storedHouseProblemIds: ({ building, search = '' }: StoredHouseFilter) =>
    Promise.resolve(idsByBuilding[building!.BuildingName]!.filter((id) => id.includes(search))),
}))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post: request }))

const OWN_FIRM = { Status: 1, RectificationOrgID: 'own firm' }
const step = (HomeProblemTrackingType: number, CreaterName: string, day: number) => ({
  HomeProblemTrackingModel: { HomeProblemTrackingType, CreaterName, CreateTime: `2027-01-0${day} 09:30:00` },
})
const CREATED = step(1, '客服', 1)
const ownReply = step(3, '周敏', 2)
const answerWith = (HomeCheckProblemModel: object, ...HomeProblemTrackingList: object[]) =>
  request.mockResolvedValue({ PostContent: { HomeCheckProblemModel, HomeProblemTrackingList } })

beforeEach(() => {
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '周敏', OrgModel: { id: 'own firm' } }))
  answerWith(OWN_FIRM, CREATED)
  send.mockReset()
  removed.mockReset().mockResolvedValue()
  vi.spyOn(NativeUI, 'showInput').mockResolvedValue('已修好')
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})

function openList(filter: () => StoredHouseFilter | null = () => null) {
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  return scope.run(() => useJointHouseReply({ rows: [] } as unknown as List<HomeCheckProblemModel>, filter, vi.fn()))!
}

it('after a lost response the next reply to the problem has the same key, and after a response a new one', async () => {
  const { selection, reply } = openList()
  const answer = async (comes: boolean) => {
    if (comes) send.mockResolvedValueOnce({})
    else send.mockRejectedValueOnce(new Error('cut'))
    selection.toggle({ HomeCheckProblemID: 'leak' } as HomeCheckProblemModel)
    await reply()
    return send.mock.lastCall![0].saveLocalTime
  }
  const [lost, second, later] = [await answer(false), await answer(true), await answer(true)]
  expect([second === lost, later === lost]).toEqual([true, false])
})

it('a download requested before a joint reply does not bring the problem back', async () => {
  const { selection, reply } = openList()
  const asked = countAcceptedChanges()
  selection.toggle({ HomeCheckProblemID: 'door' } as HomeCheckProblemModel)
  await reply()
  expect(createRecordChangedSinceCheck(asked)('door')).toBe(true)
})

it('ticking all takes what the search shows, also rows that have not loaded; only a changed filter unticks others', async () => {
  const filterOf = (BuildingName: string, search = '') => ({
    ProID: 'p',
    building: { BuildingID: '', BuildingName },
    search,
  })
  const filter = shallowRef<StoredHouseFilter>(filterOf('1#楼'))
  const { selection, begin, reply } = openList(() => filter.value)
  const show = async (wanted: StoredHouseFilter) => {
    filter.value = wanted
    await new Promise((resolve) => setTimeout(resolve))
  }
  const answered = async () => {
    send.mockClear()
    await reply()
    return send.mock.calls.map(([{ PostContent }]) => /"CheckProblemID":"(.+?)"/.exec(JSON.stringify(PostContent))![1])
  }
  await begin()
  selection.toggleAll()
  expect(await answered()).toEqual(['leak', 'crack', 'door'])

  await begin()
  selection.toggle({ HomeCheckProblemID: 'leak' } as HomeCheckProblemModel)
  await show(filterOf('1#楼', 'r'))
  selection.toggleAll()
  await show(filterOf('1#楼', 'door'))
  selection.toggleAll()
  expect(await answered()).toEqual(['leak', 'crack'])

  await show(filterOf('1#楼'))
  await begin()
  selection.toggleAll()
  await show(filterOf('2#楼', 'window'))
  selection.toggleAll()
  expect(await answered()).toEqual(['crack', 'window'])
})

it.each([
  ['the reply has arrived', () => Promise.resolve({}), 1],
  ['a colleague has replied before', () => Promise.reject(Object.assign(new Error(), { data: { State: 8 } })), 1],
  ['the reply is refused', () => Promise.reject(Object.assign(new Error(), { data: { State: 2 } })), 0],
  ['the response is lost', () => Promise.reject(new Error('cut')), 0],
])('a problem is removed from the phone only if the server has a reply: %s', async (_, answer, times) => {
  const { selection, reply } = openList()
  send.mockImplementation(answer)
  selection.toggle({ HomeCheckProblemID: 'leak' } as HomeCheckProblemModel)
  await reply()
  expect(removed).toHaveBeenCalledTimes(times)
})

it.each([
  ['a colleague has returned it', { ...OWN_FIRM, Status: 9 }, [CREATED, step(7, '同事', 3)]],
  [
    "the user's repair was refused, and a colleague has returned it",
    { ...OWN_FIRM, Status: 9 },
    [CREATED, ownReply, step(5, '客服', 3), step(7, '同事', 4)],
  ],
  ['another firm has it now', { Status: 1, RectificationOrgID: 'other firm' }, []],
])('a ticked problem gets no reply, and leaves the phone: %s', async (_, problem, steps) => {
  answerWith(problem, ...steps)
  const { selection, reply } = openList()
  selection.toggle({ HomeCheckProblemID: 'leak' } as HomeCheckProblemModel)
  await reply()
  expect(send).not.toHaveBeenCalled()
  expect(removed).toHaveBeenCalledWith(['leak'])
})

it('a ticked problem that the user may no longer read gets no reply', async () => {
  request.mockRejectedValue(Object.assign(new Error(), { data: { State: 2 } }))
  const { selection, reply } = openList()
  selection.toggle({ HomeCheckProblemID: 'leak' } as HomeCheckProblemModel)
  await reply()
  expect(send).not.toHaveBeenCalled()
})
