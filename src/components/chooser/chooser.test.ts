import { beforeEach, expect, it, vi } from 'vitest'
import { type Component, createApp, effectScope, h, nextTick, ref, shallowRef } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useList } from '../list'
import { sortByLetter, ChooserFrame, type ChoiceOptions, useTickedRecords, useRecentChoices } from '.'

interface Row {
  id: string
}

const rowsOf = (ids: string) => [...ids].map((id): Row => ({ id }))
const ids = (rows: readonly Row[]) => rows.map(({ id }) => id).join('')

beforeEach(() => memoryPhone.reset())

/**
 * Shows the `pages` one after the other, as searches do, and taps rows on each. Returns the ids of the chosen records.
 */
function choose(options: Partial<ChoiceOptions<Row>>, ...pages: [rows: string, taps: string][]): string {
  const rows = shallowRef<Row[]>([])
  const choice = effectScope().run(() =>
    useTickedRecords<Row>({ id: 'id', rows: () => rows.value, order: 'listed', ...options }),
  )!
  for (const [shown, taps] of pages) {
    rows.value = rowsOf(shown)
    for (const row of rowsOf(taps)) choice.toggle(row)
  }
  return ids(choice.chosenRecords())
}

it.each<[string, Partial<ChoiceOptions<Row>>, [string, string][], string]>([
  ['in the order of the list', {}, [['abc', 'cab']], 'abc'],
  ['in the order of the taps', { order: 'chosen' }, [['abc', 'cab']], 'cab'],
  ['records chosen earlier come first', { earlierRecords: rowsOf('xb') }, [['abc', 'a']], 'xba'],
  [
    'records ticked before a search stay chosen',
    {},
    [
      ['abc', 'c'],
      ['de', 'd'],
    ],
    'cd',
  ],
  [
    'unticked records are left out',
    { earlierRecords: rowsOf('xb') },
    [
      ['abc', 'ab'],
      ['cd', ''],
      ['ab', 'a'],
    ],
    'x',
  ],
  [
    'records known only by id count once the list shows them',
    { earlierIds: ['b', 'z'], order: 'chosen' },
    [['abc', 'a']],
    'ba',
  ],
])('a chooser returns the chosen records: %s', (_, options, pages, answer) => {
  expect(choose(options, ...pages)).toBe(answer)
})

it('an incomplete earlier record is replaced by the complete row when it is ticked again', () => {
  const rows = [
    { id: 'a', firm: 'x' },
    { id: 'b', firm: 'y' },
  ]
  const choice = effectScope().run(() =>
    useTickedRecords<{ id: string; firm?: string }>({
      id: 'id',
      rows: () => rows,
      earlierRecords: [{ id: 'a' }, { id: 'b' }],
      order: 'chosen',
    }),
  )!
  choice.toggle(rows[0]!)
  choice.toggle(rows[0]!)
  expect(choice.chosenRecords()).toEqual([{ id: 'b' }, rows[0]])
})

it('rows are sorted by letter, those without a letter first', () => {
  const row = (id: string, firstletter?: string, Firstletter?: string) => ({ id, firstletter, Firstletter })
  const { rows, starts } = sortByLetter([row('1', 'Z'), row('2', 'B  '), row('3', 'b'), row('4', '', 'B'), row('5')])
  expect([ids(rows), [...starts]]).toEqual([
    '35241',
    [
      ['#', 0],
      ['B', 2],
      ['Z', 4],
    ],
  ])
})

it('the three newest choices are kept, without duplicates', () => {
  const recent = useRecentChoices<Row>('recent', 'id')
  for (const row of rowsOf('abcad')) recent.add(row)
  expect([ids(recent.records), ids(useRecentChoices<Row>('recent', 'id').records)]).toEqual(['dac', 'dac'])
})

it('an empty chooser shows its own text, or during and after a search that of the search', async () => {
  const search = ref('')
  let end = () => {}
  const root = document.createElement('div')
  const app = createApp({
    setup() {
      const load = (text: string) =>
        new Promise<Row[]>((resolve) => {
          end = () => resolve([])
          if (!text) end()
        })
      const list = useList<Row, string>({ id: 'id', query: () => search.value, keepWhileSearching: true, load })
      return () => h(ChooserFrame as Component, { list, search: search.value, placeholder: '', empty: '还没有合同' })
    },
  })
  // Hides warnings about the UI library's components, which this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  const said = () => root.querySelector('van-empty')?.getAttribute('description')
  await vi.waitFor(() => expect(said()).toBe('还没有合同'))
  search.value = '幕墙'
  await nextTick()
  expect(said()).toBe('努力加载中')
  end()
  await vi.waitFor(() => expect(said()).toBe('没有找到，换个词试试'))
  app.unmount()
})
