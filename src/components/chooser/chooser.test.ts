import { beforeEach, expect, it, vi } from 'vitest'
import { type Component, createApp, effectScope, h, nextTick, ref, shallowRef } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useList } from '../list'
import { byLetter, ChooserFrame, type ChoiceOptions, useChoice, useRecent } from '.'

interface Row {
  id: string
}

const rowsOf = (ids: string) => [...ids].map((id): Row => ({ id }))
const ids = (rows: readonly Row[]) => rows.map(({ id }) => id).join('')

beforeEach(() => memoryPhone.reset())

/** The list shows `pages` one after the other, as searches do; on each, the user taps. */
function choose(options: Partial<ChoiceOptions<Row>>, ...pages: [rows: string, taps: string][]): string {
  const rows = shallowRef<Row[]>([])
  const choice = effectScope().run(() =>
    useChoice<Row>({ id: 'id', rows: () => rows.value, order: 'listed', ...options }),
  )!
  for (const [shown, taps] of pages) {
    rows.value = rowsOf(shown)
    for (const row of rowsOf(taps)) choice.toggle(row)
  }
  return ids(choice.answer())
}

it.each<[string, Partial<ChoiceOptions<Row>>, [string, string][], string]>([
  ['as listed', {}, [['abc', 'cab']], 'abc'],
  ['as chosen', { order: 'chosen' }, [['abc', 'cab']], 'cab'],
  ['what was chosen before comes first', { earlier: rowsOf('xb') }, [['abc', 'a']], 'xba'],
  [
    'ticked before a search',
    {},
    [
      ['abc', 'c'],
      ['de', 'd'],
    ],
    'cd',
  ],
  [
    'ticked off again',
    { earlier: rowsOf('xb') },
    [
      ['abc', 'ab'],
      ['cd', ''],
      ['ab', 'a'],
    ],
    'x',
  ],
  ['known by the id alone: once it is on offer', { earlierIds: ['b', 'z'], order: 'chosen' }, [['abc', 'a']], 'ba'],
])('answers what is chosen: %s', (_, options, pages, answer) => {
  expect(choose(options, ...pages)).toBe(answer)
})

it('a record known by little is answered whole once it is ticked again', () => {
  const rows = [
    { id: 'a', firm: 'x' },
    { id: 'b', firm: 'y' },
  ]
  const choice = effectScope().run(() =>
    useChoice<{ id: string; firm?: string }>({
      id: 'id',
      rows: () => rows,
      earlier: [{ id: 'a' }, { id: 'b' }],
      order: 'chosen',
    }),
  )!
  choice.toggle(rows[0]!)
  choice.toggle(rows[0]!)
  expect(choice.answer()).toEqual([{ id: 'b' }, rows[0]])
})

it('puts rows below their letters, and those without one first', () => {
  const row = (id: string, firstletter?: string, Firstletter?: string) => ({ id, firstletter, Firstletter })
  const { rows, starts } = byLetter([row('1', 'Z'), row('2', 'B  '), row('3', 'b'), row('4', '', 'B'), row('5')])
  expect([ids(rows), [...starts]]).toEqual([
    '35241',
    [
      ['#', 0],
      ['B', 2],
      ['Z', 4],
    ],
  ])
})

it('keeps the three newest choices, each once', () => {
  const recent = useRecent<Row>('recent', 'id')
  for (const row of rowsOf('abcad')) recent.add(row)
  expect([ids(recent.records), ids(useRecent<Row>('recent', 'id').records)]).toEqual(['dac', 'dac'])
})

it('says that there is nothing only to whoever does not search, and that nothing was found once a search has ended', async () => {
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
      const list = useList<Row, string>({ id: 'id', query: () => search.value, keep: true, load })
      return () => h(ChooserFrame as Component, { list, search: search.value, placeholder: '', empty: '还没有合同' })
    },
  })
  // The kit's own components come with the build.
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
