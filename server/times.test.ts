import { afterEach, expect, it } from 'vitest'
import { dashTime, readTime, slashTime, startOfDay } from './times'

const zone = process.env.TZ
afterEach(() => { process.env.TZ = zone })

it.each(['UTC', 'Asia/Shanghai', 'America/New_York'])('reads and writes Chinese time on a server in %s', TZ => {
  process.env.TZ = TZ
  const time = Date.UTC(2026, 2, 1, 17, 30)
  expect([slashTime(time), dashTime(time)]).toEqual(['2026/03/02 01:30:00', '2026-03-02 01:30:00'])
  for (const text of ['2026/03/02 01:30:00', '2026-03-02 01:30', '2026-03-02T01:30:00', '2026-03-01T17:30:00.000Z']) {
    expect(readTime(text)).toBe(time)
  }
  expect(dashTime(readTime('2026-3-2')!)).toBe('2026-03-02 00:00:00')
  expect(dashTime(startOfDay(time, { months: -1, day: 1 }))).toBe('2026-02-01 00:00:00')
  expect([readTime(''), readTime(null), readTime('soon')]).toEqual([null, null, null])
})
