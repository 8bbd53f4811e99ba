import { expect, it } from 'vitest'
import { givenFields } from '@/utils/givenFields'
import { listItem } from '../filterBar/items'
import { usePanelFilter } from './filter'

const states = [{ text: '草稿' }, { text: '审批通过' }]

it.each([
  ['keeps', false, '草稿'],
  ['drops', true, undefined],
])(
  'what is typed counts with the next choice; when it is entered, the list %s what was chosen',
  (_, searchesAll, text) => {
    const filter = usePanelFilter(listItem('全部', states, 'text'), { searchesAll })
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
  },
)

it('sends nothing for what is empty, a missing setting included', () => {
  expect(givenFields({ KeyWord: '', Status: null, Deadline: [], WorkDayEnum: 0, IsOver: false, OrgType: 3 })).toEqual({
    OrgType: 3,
  })
})
