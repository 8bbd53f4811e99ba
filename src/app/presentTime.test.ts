import { effectScope, nextTick, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { followToday } from './presentTime'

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
