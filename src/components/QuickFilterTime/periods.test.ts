import { afterEach, expect, test, vi } from 'vitest'
import { neighbouringQuickPeriod, createQuickPeriods, type QuickFilterPeriod } from './periods'

afterEach(() => void vi.useRealTimers())

test.each([
  [1, '2024-03-04', '2024-03-10', -1, '2024-02-26', '2024-03-03'],
  [1, '2024-03-04', '2024-03-10', 1, '2024-03-11', '2024-03-17'],
  [2, '2024-03-01', '2024-03-31', -1, '2024-02-01', '2024-02-29'],
  [2, '2024-12-01', '2024-12-31', 1, '2025-01-01', '2025-01-31'],
  [3, '2024-10-01', '2024-12-31', 1, '2025-01-01', '2025-03-31'],
  [3, '2024-01-01', '2024-03-31', -1, '2023-10-01', '2023-12-31'],
  [4, '2024-01-01', '2024-12-31', -1, '2023-01-01', '2023-12-31'],
] as const)(
  'the neighbour of period kind %i from %s to %s in direction %i lasts from %s to %s',
  (index, StartTime, EndTime, direction, start, end) => {
    expect(neighbouringQuickPeriod({ index, StartTime, EndTime }, direction)).toEqual({
      index,
      StartTime: start,
      EndTime: end,
    })
  },
)

test('a free range has no neighbours', () => {
  const free: QuickFilterPeriod = { index: null, StartTime: '2024-03-04', EndTime: '2024-03-10' }
  expect(neighbouringQuickPeriod(free, 1)).toBeNull()
})

test('the quick periods contain today, except the week, which is the last complete one', () => {
  vi.setSystemTime(new Date('2024-12-31T23:30:00'))
  expect(createQuickPeriods().map(({ StartTime, EndTime }) => [StartTime, EndTime])).toEqual([
    ['2024-12-23', '2024-12-29'],
    ['2024-12-01', '2024-12-31'],
    ['2024-10-01', '2024-12-31'],
    ['2024-01-01', '2024-12-31'],
  ])
})
