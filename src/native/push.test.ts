import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { getClientInfoFun } from './push'

beforeEach(() => {
  memoryPhone.reset()
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

it('returns an id that the phone knows at once', async () => {
  expect(await getClientInfoFun()).toBe('client-1')
  expect(memoryPhone.storage.get('CLIENTID')).toBe('"client-1"')
})

it('waits for an id that the phone gets later', async () => {
  memoryPhone.clientId = 'null'
  const asked = getClientInfoFun()
  setTimeout(() => {
    memoryPhone.clientId = 'late'
  }, 3500)
  await vi.advanceTimersByTimeAsync(4000)
  expect(await asked).toBe('late')
})

it.each([
  [null, null],
  ['"earlier"', 'earlier'],
])('without an id, returns the stored one after twelve seconds: %s', async (kept, answer) => {
  memoryPhone.clientId = null
  if (kept) memoryPhone.storage.set('CLIENTID', kept)
  const asked = getClientInfoFun()
  await vi.advanceTimersByTimeAsync(12_000)
  expect(await asked).toBe(answer)
})
