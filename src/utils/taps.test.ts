import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createSecondTapCheck, createSecondTapStopper } from './taps'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

it.each([
  ['an accidental second tap', 120, 5, true],
  ['a quick tap on the next row', 120, 60, false],
  ['a later tap in the same place', 500, 0, false],
])('%s: dropped after %i ms and %i px is %s', (_tap, later, below, isDropped) => {
  const drop = createSecondTapStopper()
  const tapAt = (clientY: number) => {
    const stopPropagation = vi.fn()
    drop({ clientX: 200, clientY, stopPropagation } as unknown as MouseEvent)
    return stopPropagation.mock.calls.length > 0
  }
  expect(tapAt(100)).toBe(false)
  vi.advanceTimersByTime(later)
  expect(tapAt(100 + below)).toBe(isDropped)
})

it('of several taps on a remove mark, half a second apart, only the first one counts', () => {
  const isSecond = createSecondTapCheck()
  const tap = { clientX: 200, clientY: 100 }
  const taps = [1, 2, 3].map(() => {
    vi.advanceTimersByTime(500)
    return isSecond(tap)
  })
  expect(taps).toEqual([false, true, true])
})
