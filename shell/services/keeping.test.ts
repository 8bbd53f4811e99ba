/*
 * Runs the persistence host against a stubbed `localStorage` and `navigator.storage`, both of
 * which outlive a single host. Creating another host therefore plays the next start of the
 * application, which finds the earlier note and agreement.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { createStoragePersistenceHost } from './keeping'

afterEach(() => {
  vi.unstubAllGlobals()
})

it('a browser that refuses to keep the data is asked again when there is unsent work, until it has agreed', async () => {
  const notes = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => notes.get(key) ?? null,
    setItem: (key: string, text: string) => notes.set(key, text),
  })
  let agrees = false
  let hasAgreed = false
  const persist = vi.fn(() => Promise.resolve((hasAgreed = agrees)))
  vi.stubGlobal('navigator', { storage: { persist, persisted: () => Promise.resolve(hasAgreed) } })

  const first = await createStoragePersistenceHost()
  expect([first.noteOfLastRun, persist.mock.calls.length]).toEqual([null, 0])
  const asked: number[] = []
  for (const unsent of [0, 0, 2, 3, 0, 1]) {
    first.noteUnsentCount(unsent)
    asked.push(persist.mock.calls.length)
  }
  // The first count asks because no note exists; later only a step up from 0 does, so 0→2 and 0→1
  // ask, but 2→3 doesn't.
  expect(asked).toEqual([1, 1, 2, 2, 2, 3])

  agrees = true
  const second = await createStoragePersistenceHost()
  expect([second.noteOfLastRun, persist.mock.calls.length]).toEqual([{ unsent: 1 }, 4])
  // The request made at creation isn't awaited there, so its answer arrives later.
  await vi.waitFor(() => expect(second.mayBeCleared()).toBe(false))
  second.noteUnsentCount(0)
  second.noteUnsentCount(1)
  await createStoragePersistenceHost()
  expect(persist).toHaveBeenCalledTimes(4)
})
