import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type Component, createApp, nextTick } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { FollowedRow } from '@/components/followedProblems'
import { type CheckProblemModel, withProblemRowTexts } from '@/services/checkProblems'
import { withFollowUpTexts } from '@/services/checkProblems/todos'
import ProblemRow from './index.vue'

beforeEach(() => {
  memoryPhone.reset()
  vi.useFakeTimers({ toFake: ['Date'] })
})
afterEach(() => void vi.useRealTimers())

type RowCase = [string, Component, (problem: CheckProblemModel) => object, string]
const rows: RowCase[] = [
  ['in the list of problems', ProblemRow, withProblemRowTexts, '剩余2小时'],
  ["among the user's open problems", FollowedRow, withFollowUpTexts, '2小时后逾期'],
]

function mount(Row: Component, problem: object) {
  const app = createApp(Row, { problem })
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  const root = document.createElement('div')
  app.mount(root)
  return { app, root }
}

it.each(rows)('a problem %s is shown with the supplement of its description', (_, Row, withTexts) => {
  const problem = { ProblemDescription: '旁站登记问题', ProblemSupplement: '局部漏振' }
  const { app, root } = mount(Row, withTexts(problem as CheckProblemModel))
  expect(root.textContent).toContain('旁站登记问题 局部漏振')
  app.unmount()
})

it.each(rows)('a problem %s becomes overdue while its list stays open', async (_, Row, withTexts, text) => {
  vi.setSystemTime('2026-03-01T18:00')
  const problem = withTexts({ Status: 1, RectificationDate: '2026/03/01 20:00:00' } as CheckProblemModel)
  const { app, root } = mount(Row, problem)
  expect(root.textContent).toContain(text)
  vi.setSystemTime('2026-03-02T20:00')
  dispatchEvent(new Event('focus'))
  await nextTick()
  expect(root.textContent).toContain('已逾期1天')
  app.unmount()
})
