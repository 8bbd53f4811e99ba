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

it('a tap half a second after a removal counts as its second tap', () => {
  const isSecond = createSecondTapCheck()
  const tap = { clientX: 200, clientY: 100 }
  expect(isSecond(tap)).toBe(false)
  vi.advanceTimersByTime(500)
  expect(isSecond(tap)).toBe(true)
})
