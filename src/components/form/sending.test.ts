import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { NativeUI } from '@/native/ui'
import { useRecordSending } from './sending'

beforeEach(() => memoryPhone.reset())

it.each([
  ['has arrived: another key', () => Promise.resolve(), false],
  ['got no response: the same key', () => Promise.reject(new Error('cut')), true],
  [
    'was refused, though an earlier attempt may have arrived: the same key',
    () => Promise.reject({ data: { State: 2, Msg: '单位已停用' } } as unknown as Error),
    true,
  ],
])('the key of a record sent after one that %s', async (_, first, isSame) => {
  const { send } = effectScope().run(() => useRecordSending())!
  const work = vi.fn<(tell: unknown, saveLocalTime: string) => Promise<void>>().mockImplementationOnce(first)
  await send(work, null).catch(() => undefined)
  await send(work, null)
  const [before, after] = work.mock.calls.map(([, saveLocalTime]) => saveLocalTime)
  expect(after === before).toBe(isSame)
})

it.each([
  ['by itself', () => EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON), {}, 0],
  ['when its user goes back and `leavesWithoutAsking` is set', pressBack, { leavesWithoutAsking: true }, 0],
  ['when its user goes back', pressBack, {}, 1],
])('a page that closes during the sending asks only if the user must decide: %s', (_, close, options, questions) => {
  const ask = vi.spyOn(NativeUI, 'showDialog').mockClear().mockResolvedValue(-1)
  const closed = vi.fn()
  EventUtil.setDefaultHandler(EventUtil.ENUMS.BACK_BUTTON, closed)
  const scope = effectScope()
  void scope.run(() => useRecordSending(options))!.run(() => new Promise(() => {}), '')
  close()
  scope.stop()
  expect([ask.mock.calls.length, closed.mock.calls.length]).toEqual([questions, 1 - questions])
})
