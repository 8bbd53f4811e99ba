import { expect, it, vi } from 'vitest'
import type { PeriodNameOrAll } from '@/components/dashboard'
import { useProblemStatsOfPeriod } from './section'

vi.mock('@/utils', () => ({ logHandledError: vi.fn() }))

/** A request that returns its period. The test decides when it ends, and whether it fails. */
function server() {
  const waiting: { term: PeriodNameOrAll; answer: () => void; fail: () => void }[] = []
  const request = (term: PeriodNameOrAll) =>
    new Promise<string>((resolve, reject) => {
      waiting.push({ term, answer: () => resolve(term), fail: () => reject(new Error('cut')) })
    })
  return { request, next: () => waiting.shift()! }
}

it('shows the figures of the period chosen last, even if an older response arrives last', async () => {
  const { request, next } = server()
  const section = useProblemStatsOfPeriod('本年', request)
  const first = section.load()
  section.term = '全部'
  const second = section.load()
  const slow = next()
  next().answer()
  await second
  slow.answer()
  await first
  expect([section.term, section.data, section.loading]).toEqual(['全部', ['全部'], false])
})

it('shows a failure for figures that were never loaded; otherwise keeps the old figures with their period', async () => {
  const { request, next } = server()
  const section = useProblemStatsOfPeriod('本年', request, request)
  const choose = async (term: PeriodNameOrAll, ...outcomes: ('answer' | 'fail')[]) => {
    section.term = term
    const done = section.load()
    for (const outcome of outcomes) next()[outcome]()
    await done
    return [section.term, section.data, section.failure !== '']
  }
  expect(await choose('本年', 'fail', 'fail')).toEqual(['本年', undefined, true])
  expect(await choose('本年', 'answer', 'fail')).toEqual(['本年', ['本年', undefined], true])
  expect(await choose('本年', 'fail', 'answer')).toEqual(['本年', ['本年', '本年'], false])
  expect(await choose('全部', 'answer', 'fail')).toEqual(['本年', ['本年', '本年'], false])
  expect(await choose('全部', 'answer', 'answer')).toEqual(['全部', ['全部', '全部'], false])
})
