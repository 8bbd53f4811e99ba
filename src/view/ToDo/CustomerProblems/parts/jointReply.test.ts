import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { shell } from '@shell'
import '../../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import type { List } from '@/components/list'
import { NativeUI } from '@/native/ui'
import type { HomeCheckProblemModel } from '@/services/houseProblems'
import { changedSince, changesSoFar } from '@/sync/changedHere'
import { Overtaken } from '@/sync/seen'
import { useJointReply } from './jointReply'

const { send, assertHouseSeen } = vi.hoisted(() => ({
  send: vi.fn<(wish: { saveLocalTime: string; PostContent: object }) => Promise<unknown>>(),
  assertHouseSeen: vi.fn<(id: string, seen?: string) => Promise<void>>(),
}))
vi.mock('@/services/houseProblems', async (original) => ({
  ...(await original<object>()),
  HomeCheckProblemPendingRetest: send,
  removeHouseProblems: () => Promise.resolve(),
  fetchHouseProblem: () => Promise.resolve(),
  storedHouseRecord: (id: string) => Promise.resolve({ problem: { ProblemDescription: id } }),
  storedHouseSeen: (ids: string[]) => Promise.resolve(new Map(ids.map((id) => [id, `${id} as shown`]))),
  assertHouseSeen,
}))

beforeEach(() => {
  send.mockReset()
  assertHouseSeen.mockReset().mockResolvedValue()
  vi.spyOn(NativeUI, 'showInput').mockResolvedValue('已修好')
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})

function openList() {
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  return scope.run(() => useJointReply({ rows: [] } as unknown as List<HomeCheckProblemModel>, () => null, vi.fn()))!
}

it('a joint reply leaves out what others have gone on with since the list was read, and says so', async () => {
  const { selection, reply } = openList()
  const toast = vi.spyOn(shell, 'toast')
  assertHouseSeen.mockImplementation((id, seen) =>
    id === 'leak' && seen === 'leak as shown'
      ? Promise.reject(
          new Overtaken({ id: 'r', kind: { text: '退回' }, CreaterName: '客服', CreateTime: '2026/03/02 10:00:00' }),
        )
      : Promise.resolve(),
  )
  for (const HomeCheckProblemID of ['leak', 'crack']) selection.toggle({ HomeCheckProblemID } as HomeCheckProblemModel)
  await reply()
  expect(send).toHaveBeenCalledOnce()
  expect(JSON.stringify(send.mock.lastCall![0].PostContent)).toContain('crack')
  expect(toast).toHaveBeenCalledWith(expect.stringContaining('“leak”客服已于03-02 10:00退回'))
})

it('whoever goes back while a joint reply is on its way is asked first', async () => {
  const { selection, reply } = openList()
  const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  const goBack = () => EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  send.mockImplementation(() => Promise.resolve(goBack()))
  selection.toggle({ HomeCheckProblemID: 'leak' } as HomeCheckProblemModel)
  await reply()
  expect(ask).toHaveBeenCalledOnce()
  goBack()
  expect(ask).toHaveBeenCalledOnce()
})

it('a joint reply whose answer got lost is replaced by the next one, and no later one replaces what has arrived', async () => {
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

it('a download that was asked for before a joint reply brings the problem back no more', async () => {
  const { selection, reply } = openList()
  const asked = changesSoFar()
  selection.toggle({ HomeCheckProblemID: 'door' } as HomeCheckProblemModel)
  await reply()
  expect(changedSince(asked)('door')).toBe(true)
})
