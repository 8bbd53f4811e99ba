import { effectScope, nextTick, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { describeDeadline, followToday } from './presentTime'

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

async function comeBackOn(date: string) {
  vi.setSystemTime(`${date}T08:00`)
  dispatchEvent(new Event('focus'))
  await nextTick()
}

it("a page left open overnight shows the new day, unless the user has chosen another one or his input is the old day's", async () => {
  vi.setSystemTime('2026-03-01T18:00')
  const [day, hasInput] = [ref('2026-03-01'), ref(false)]
  const scope = effectScope()
  scope.run(() => followToday(day, () => hasInput.value))
  await comeBackOn('2026-03-02')
  expect(day.value).toBe('2026-03-02')
  hasInput.value = true
  await comeBackOn('2026-03-03')
  expect(day.value).toBe('2026-03-02')
  hasInput.value = false
  await nextTick()
  expect(day.value).toBe('2026-03-03')
  day.value = '2026-02-27'
  await comeBackOn('2026-03-04')
  expect(day.value).toBe('2026-02-27')
  scope.stop()
})

it.each([
  ['2027-01-08 00:00:00', '2027-01-08T20:00', false, '3小时59分钟后逾期'],
  ['2027/01/08', '2027-01-09T02:00', true, '已逾期2小时'],
  ['2027-01-08 18:00:00', '2027-01-08T20:00', true, '已逾期2小时'],
])('a deadline without a time of day is the end of its day: %s at %s', (deadline, now, isLate, text) => {
  vi.setSystemTime(now)
  expect(describeDeadline(deadline)).toEqual({ isLate, text })
})
