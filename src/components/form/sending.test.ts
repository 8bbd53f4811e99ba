import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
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
