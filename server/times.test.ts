import { afterEach, expect, it } from 'vitest'
import { timeWithDashes, createPeriodFilter, parseTime, timeWithSlashes, startOfDay } from './times'

const zone = process.env.TZ
afterEach(() => {
  process.env.TZ = zone
})

it.each(['UTC', 'Asia/Shanghai', 'America/New_York'])('reads and writes Chinese time on a server in %s', (TZ) => {
  process.env.TZ = TZ
  const time = Date.UTC(2026, 2, 1, 17, 30)
  expect([timeWithSlashes(time), timeWithDashes(time)]).toEqual(['2026/03/02 01:30:00', '2026-03-02 01:30:00'])
  for (const text of ['2026/03/02 01:30:00', '2026-03-02 01:30', '2026-03-02T01:30:00', '2026-03-01T17:30:00.000Z']) {
    expect(parseTime(text)).toBe(time)
  }
  expect(timeWithDashes(parseTime('2026-3-2')!)).toBe('2026-03-02 00:00:00')
  expect(timeWithDashes(startOfDay(time, { months: -1, day: 1 }))).toBe('2026-02-01 00:00:00')
  expect([parseTime(''), parseTime(null), parseTime('soon')]).toEqual([null, null, null])
})

it.each([
  ['2026/03/01 00:00:00', '2026/03/31 23:59:59', true],
  ['2026-03-01', '2026-03-31', true],
  ['2026-03-01 00:00:00 ', '2026-03-30 23:59:59 ', false],
  ['2026-04-01', null, false],
  [null, '2026-03-31 12:00:00', false],
  [null, '', true],
])('the last second of March lies between %s and %s: %s', (start, end, isIn) => {
  expect(createPeriodFilter(start, end)('2026/03/31 23:59:59')).toBe(isIn)
})
