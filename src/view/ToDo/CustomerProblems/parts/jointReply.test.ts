import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import '../../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import type { List } from '@/components/list'
import { NativeUI } from '@/native/ui'
import type { HomeCheckProblemModel } from '@/services/houseProblems'
import { useJointReply } from './jointReply'

const { send } = vi.hoisted(() => ({ send: vi.fn<(wish: { saveLocalTime: string }) => Promise<unknown>>() }))
vi.mock('@/services/houseProblems', async (original) => ({
  ...(await original<object>()),
  HomeCheckProblemPendingRetest: send,
  removeHouseProblems: () => Promise.resolve(),
}))

it('a joint reply whose answer got lost is replaced by the next one, and no later one replaces what has arrived', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const scope = effectScope()
  const { selection, reply } = scope.run(() =>
    useJointReply({ rows: [] } as unknown as List<HomeCheckProblemModel>, () => null, vi.fn()),
  )!
  vi.spyOn(NativeUI, 'showInput').mockResolvedValue('已修好')
  const answer = async (comes: boolean) => {
    if (comes) send.mockResolvedValueOnce({})
    else send.mockRejectedValueOnce(new Error('cut'))
    selection.toggle({ HomeCheckProblemID: 'leak' } as HomeCheckProblemModel)
    await reply()
    return send.mock.lastCall![0].saveLocalTime
  }
  const [lost, second, later] = [await answer(false), await answer(true), await answer(true)]
  expect([second === lost, later === lost]).toEqual([true, false])
  scope.stop()
})
