import { expect, it, vi } from 'vitest'
import type { AnyTerm } from '@/components/dashboard'
import { useSection } from './section'

vi.mock('@/utils', () => ({ Utils: { showErrorTips: vi.fn() } }))

/** Answers with the period asked for, when and how the test wants. */
function server() {
  const waiting: { term: AnyTerm; answer: () => void; fail: () => void }[] = []
  const request = (term: AnyTerm) =>
    new Promise<string>((resolve, reject) => {
      waiting.push({ term, answer: () => resolve(term), fail: () => reject(new Error('cut')) })
    })
  return { request, next: () => waiting.shift()! }
}

it('shows the figures of the period chosen last, whichever answer comes last', async () => {
  const { request, next } = server()
  const section = useSection('本年', request)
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

it('tells of figures that never came, and keeps those that could not be replaced, under their own period', async () => {
  const { request, next } = server()
  const section = useSection('本年', request, request)
  const choose = async (term: AnyTerm, ...outcomes: ('answer' | 'fail')[]) => {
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
