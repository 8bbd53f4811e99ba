import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { http } from '@/app/request'
import { useProblemFilters } from './filterItems'
import { createProblemFilter, filterChoicesInQuery } from './problemFilter'

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 11, 22, 10, 30) })
})
afterEach(() => {
  vi.useRealTimers()
})

it.each([
  ['an overdue message', { IsOutDate: 'true', call: '4', parent: 'index' }, { IsOutDate: true, UnRectification: true }],
  ['the report of a unit', { ContractorsID: 'u1', CreaterID: '' }, { ContractorsID: 'u1' }],
  ['the chart of quality risks', { CheckProblemType: '1', IsOutDate: '' }, { CheckProblemType: 1 }],
  [
    'a chart with a period',
    { dateSelected: '0' },
    { CreateStartTime: '2026/12/15 00:00:00', CreateEndTime: '2026/12/22 23:59:59' },
  ],
])('builds the filter for a page that was opened from %s', (_opener, query, filter) => {
  expect(createProblemFilter(filterChoicesInQuery(query))).toEqual(filter)
})

it('sends a choice of `false`, and leaves out cleared choices', () => {
  expect(
    createProblemFilter({ IsOutDate: false, CreaterID: null, ProblemLevel: '', ContractorsID: undefined }),
  ).toEqual({
    IsOutDate: false,
  })
})

it('applies choices in the panel from the next load on; a reset also removes the filters with which the page was opened', () => {
  memoryPhone.reset()
  http.defaults.adapter = () => new Promise(() => {})
  const bar = effectScope().run(() => useProblemFilters({ ProID: 'here', ContractorsID: 'u1', ProblemType: 2 }))!
  bar.panel.value.IsOutDate = false
  const asked = { ProID: 'here', ContractorsID: 'u1', ProblemType: 2 }
  expect(bar.filter.value).toEqual(asked)
  bar.take()
  expect(bar.filter.value).toEqual({ ...asked, IsOutDate: false })
  bar.reset()
  expect([bar.filter.value, bar.panel.value.IsOutDate]).toEqual([{ ProID: 'here' }, null])
})
