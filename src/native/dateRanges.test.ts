/*
 * Checks the date ranges on chosen days, among them a Sunday, a leap day and days at the turn of a
 * month or year. Each row gives a day, a function and the first and last date expected; the test
 * sets the clock to that day and compares both ends.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { formatDate } from '@/utils'
import * as ranges from './dateRanges'

const {
  getLastMonth,
  getLastWeek,
  getLastYear,
  getMonTime,
  getSomeMonTime,
  getThisMonth,
  getThisWeek,
  getThisYear,
  getWeekTime,
} = ranges

// `setSystemTime` replaces the date even without fake timers, so the real clock must be restored.
afterEach(() => void vi.useRealTimers())

// On Sunday 14 January `getDay()` is 0, so the week starts (0 + 6) % 7 = 6 days earlier, on the
// 8th.
test.each([
  ['2024-01-10', getThisWeek, '2024-01-08', '2024-01-14'],
  ['2024-01-10', getLastWeek, '2024-01-01', '2024-01-07'],
  ['2024-01-10', getWeekTime, '2024-01-03', '2024-01-10'],
  // The 14th is a Sunday, the last day of its week.
  ['2024-01-14', getThisWeek, '2024-01-08', '2024-01-14'],
  ['2024-01-14', getLastWeek, '2024-01-01', '2024-01-07'],
  ['2024-01-15', getThisWeek, '2024-01-15', '2024-01-21'],
  ['2025-01-01', getThisWeek, '2024-12-30', '2025-01-05'],
  ['2024-01-15', getLastMonth, '2023-12-01', '2023-12-31'],
  ['2024-03-15', getThisMonth, '2024-03-01', '2024-03-31'],
  ['2024-03-31', getLastMonth, '2024-02-01', '2024-02-29'],
  ['2024-12-31', getThisMonth, '2024-12-01', '2024-12-31'],
  ['2024-01-15', () => getMonTime(1), '2023-12-01', '2023-12-31'],
  ['2024-01-15', () => getMonTime(3), '2023-10-01', '2023-12-31'],
  ['2024-01-15', () => getMonTime(12), '2023-01-01', '2023-12-31'],
  ['2024-03-31', getSomeMonTime, '2024-02-29', '2024-03-31'],
  ['2024-01-15', () => getSomeMonTime(12), '2023-01-15', '2024-01-15'],
  ['2024-02-29', getThisYear, '2024-01-01', '2024-12-31'],
  ['2024-02-29', getLastYear, '2023-01-01', '2023-12-31'],
] as [string, () => ranges.DateRange, string, string][])(
  'on %s, the range of %o goes from %s to %s',
  (day, get, start, end) => {
    for (const time of ['00:00:00', '23:59:59']) {
      vi.setSystemTime(new Date(`${day}T${time}`))
      const { startDate, endDate } = get()
      expect(formatDate(startDate, 'yyyy-MM-dd hh:mm:ss.ms')).toBe(`${start} 00:00:00.000`)
      // Milliseconds are left out here: `getSomeMonTime` ends at 999, the other ranges at 0.
      expect(formatDate(endDate, 'yyyy-MM-dd hh:mm:ss')).toBe(`${end} 23:59:59`)
    }
  },
)
