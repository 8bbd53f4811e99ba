import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { useToday } from './presentTime'

beforeEach(() => vi.useFakeTimers({ now: new Date('2026-12-24T18:00:00') }))
afterEach(() => vi.useRealTimers())

it.each([
  ['follows', '2026-12-24', '2026-12-25'],
  ['keeps another day that was chosen', '2026-12-20', '2026-12-20'],
])('a page that stays open over night %s', async (_, chosen, shown) => {
  const day = effectScope().run(useToday)!
  day.value = chosen
  vi.setSystemTime(new Date('2026-12-25T07:00:00'))
  dispatchEvent(new Event('focus'))
  await nextTick()
  expect(day.value).toBe(shown)
})
