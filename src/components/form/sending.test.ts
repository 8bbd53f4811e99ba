import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { NativeUI } from '@/native/ui'
import { useSending } from './sending'

beforeEach(() => memoryPhone.reset())

it.each([
  ['has arrived is followed by another record', () => Promise.resolve(), false],
  ['got no answer may be tried again as the same', () => Promise.reject(new Error('cut')), true],
  [
    'was refused may be tried again as the same: an attempt before it may have arrived',
    () => Promise.reject({ data: { State: 2, Msg: '单位已停用' } } as unknown as Error),
    true,
  ],
])('what %s', async (_, first, isSame) => {
  const { send } = effectScope().run(() => useSending())!
  const work = vi.fn<(tell: unknown, saveLocalTime: string) => Promise<void>>().mockImplementationOnce(first)
  await send(work, null).catch(() => undefined)
  await send(work, null)
  const [before, after] = work.mock.calls.map(([, saveLocalTime]) => saveLocalTime)
  expect(after === before).toBe(isSame)
})

it.each([
  ['by itself', () => EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON), {}, 0],
  ['where its user may go freely', pressBack, { free: true }, 0],
  ['when its user goes back', pressBack, {}, 1],
])('a page that closes while it still sends asks only when it should: %s', (_, close, options, questions) => {
  const ask = vi.spyOn(NativeUI, 'showDialog').mockClear().mockResolvedValue(-1)
  const closed = vi.fn()
  EventUtil.setDefaultHandler(EventUtil.ENUMS.BACK_BUTTON, closed)
  const scope = effectScope()
  void scope.run(() => useSending(options))!.run(() => new Promise(() => {}), '')
  close()
  scope.stop()
  expect([ask.mock.calls.length, closed.mock.calls.length]).toEqual([questions, 1 - questions])
})
