import { afterEach, expect, it, vi } from 'vitest'
import { lastMonthNumbers } from './months'

afterEach(() => {
  vi.useRealTimers()
})

it.each([
  ['2028-02-05', 12, [2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 1]],
  ['2027-12-31', 12, [12, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11]],
  ['2027-06-01', 6, [12, 1, 2, 3, 4, 5]],
  ['2027-01-31', 6, [7, 8, 9, 10, 11, 12]],
])('on %s the last %d months are %j', (today, count, months) => {
  vi.useFakeTimers({ now: new Date(`${today}T12:00:00`) })
  expect(lastMonthNumbers(count)).toEqual(months)
})
