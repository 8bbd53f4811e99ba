import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { dropSecondTaps } from './taps'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

it.each([
  ['the second touch of a glove', 120, 5, 1, true],
  ['a quick tap on the next row', 120, 60, 1, false],
  ['a tap on what has come there since', 500, 0, 1, false],
  ['a key that is pressed twice', 120, 0, 0, false],
])('%s: dropped after %i ms and %i px, with %i fingers, is %s', (_tap, later, below, detail, isDropped) => {
  const drop = dropSecondTaps()
  const tapAt = (clientY: number) => {
    const stopPropagation = vi.fn()
    drop({ detail, clientX: 200, clientY, stopPropagation } as unknown as MouseEvent)
    return stopPropagation.mock.calls.length > 0
  }
  expect(tapAt(100)).toBe(false)
  vi.advanceTimersByTime(later)
  expect(tapAt(100 + below)).toBe(isDropped)
})
