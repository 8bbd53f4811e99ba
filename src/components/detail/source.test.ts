import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import '../../../tests/support/memoryPhone'
import { recordLoader } from './source'

const { NETWORK } = EventUtil
interface Named {
  name: string
}
const after = <T>(time: number, value: T) => new Promise<T>((resolve) => setTimeout(() => resolve(value), time))
const refusal = { data: { State: 2, Msg: '该问题已被删除' } }

beforeEach(() => {
  vi.useFakeTimers()
  NETWORK.NOW = NETWORK.WIFI
})
afterEach(() => vi.useRealTimers())

const SERVER = { name: 'server' }
const COPY = { name: 'copy' }
const LOST = new Error('no answer, and no copy on the phone')

it.each<[string, ask: () => Promise<Named>, copy: Named | null, found: unknown, then: unknown]>([
  ['quick', () => after(1000, SERVER), COPY, 'server', null],
  ['slow', () => after(9000, SERVER), COPY, 'copy', 'server'],
  ['slow, without a copy', () => after(9000, SERVER), null, 'server', null],
  ['silent', () => Promise.reject(new Error('cut')), COPY, 'copy', null],
  ['silent, without a copy', () => Promise.reject(new Error('cut')), null, LOST, null],
  ['refusing', () => Promise.reject(refusal as never), COPY, refusal, null],
])('finds a record when the server is %s', async (_, ask, copy, found, then) => {
  let late: Promise<unknown> = Promise.resolve(null)
  const load = recordLoader<Named>(
    { ask, stored: () => Promise.resolve(copy), continued: (shown) => Promise.resolve(shown) },
    () => {
      late = next()
    },
  )
  const next = () =>
    load().then(
      ({ name }) => name,
      (error: unknown) => error,
    )
  const finding = next()
  await vi.runAllTimersAsync()
  expect([await finding, await late]).toEqual([found, then])
})

it('without a network keeps in sight what was read before, with the steps taken since then', async () => {
  const load = recordLoader<Named>(
    {
      ask: () => Promise.resolve(SERVER),
      stored: () => Promise.resolve(null),
      continued: ({ name }) => Promise.resolve({ name: `${name}, continued` }),
    },
    () => {},
  )
  await load()
  NETWORK.NOW = NETWORK.OFFLINE
  const finding = load()
  await vi.runAllTimersAsync()
  expect(await finding).toEqual({ name: 'server, continued', isAnswered: false })
})
