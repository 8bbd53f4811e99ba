import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pause } from '@/utils/pause'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { askWithoutWaitingLayer, runUntilDismissed, runWithWaitingLayer } from './waiting'

beforeEach(() => {
  vi.useFakeTimers()
  memoryPhone.reset()
})
afterEach(() => {
  vi.useRealTimers()
})

it('a covered page opens no waiting layer, which would take the input of the page in front, unless the user waits for the task', async () => {
  memoryPhone.current.covered = true
  const opened = vi.spyOn(memoryPhone, 'create')
  const task = runWithWaitingLayer(() => pause(5000))
  await vi.advanceTimersByTimeAsync(5000)
  await task
  expect(opened).not.toHaveBeenCalled()

  // The task follows a tap, for example on a notification.
  const awaited = runUntilDismissed(() => pause(5000))
  await vi.advanceTimersByTimeAsync(6000)
  await awaited
  expect(opened).toHaveBeenCalledOnce()
})

it.each([
  ['returns its result', false, 'rooms'],
  ['returns null once the user closes the waiting layer', true, null],
])('a slow task %s', async (_, isPutAway, expected) => {
  const settled = vi.fn()
  runUntilDismissed(
    () =>
      new Promise((resolve) => {
        setTimeout(() => resolve('rooms'), 20_000)
      }),
  ).then(settled, settled)
  await vi.advanceTimersByTimeAsync(5000)
  const layer = memoryPhone.views.find((view) => view.layer)!
  if (isPutAway) {
    layer.close()
    await vi.advanceTimersByTimeAsync(0)
    // The result comes at once, so that the next tap is not ignored.
    expect(settled).toHaveBeenCalledOnce()
    void askWithoutWaitingLayer(() => Promise.resolve())
    await vi.advanceTimersByTimeAsync(1000)
    expect(memoryPhone.views.filter((view) => view.layer)).toEqual([])
  }
  await vi.advanceTimersByTimeAsync(20_000)
  expect(settled.mock.calls).toEqual([[expected]])
  expect(layer.closed).toBe(true)
})
