import { expect, it } from 'vitest'
import { withoutEmptyFields } from '@/utils/givenFields'
import { createListFilter } from '../filterBar/items'
import { useListPanelFilter } from './filter'

const states = [{ text: '草稿' }, { text: '审批通过' }]

it.each([
  ['keeps', false, '草稿'],
  ['drops', true, undefined],
])('a typed text counts from the next reload on; a search %s the chosen filters', (_, searchesAll, text) => {
  const filter = useListPanelFilter(createListFilter('全部', states, 'text'), { searchesAll })
  const list = filter.following({ refresh: () => {} } as never)
  filter.typed.value = '总承包'
  expect(filter.choice.value.text).toBe('')
  filter.bar.selectedIndex = 0
  list.refresh()
  expect([filter.choice.value.text, filter.choice.value.option?.text, filter.KeyWord.value]).toEqual([
    '总承包',
    '草稿',
    '总承包',
  ])
  filter.KeyWord.value = '消防'
  expect([filter.choice.value.text, filter.choice.value.option?.text]).toEqual(['消防', text])
})

it('empty fields and missing settings are left out of the request', () => {
  expect(
    withoutEmptyFields({ KeyWord: '', Status: null, Deadline: [], WorkDayEnum: 0, IsOver: false, OrgType: 3 }),
  ).toEqual({
    OrgType: 3,
  })
})
