import { afterEach, expect, it } from 'vitest'
import { type App, computed, createApp, h, nextTick, reactive } from 'vue'
import FilterBar from './index.vue'
import {
  type CascaderEntry,
  createCascaderFilter,
  chosenCascaderEntries,
  chosenFilterOption,
  type FilterItem,
  createListFilter,
  createSlotFilter,
} from './items'

const entry = (title: string, children: CascaderEntry[] = []): CascaderEntry => ({ title, children })
const buildings = () => [
  entry('A', [entry('A1', [entry('A11'), entry('A12')]), entry('A2')]),
  entry('B', [entry('B1')]),
  entry('C'),
]
const units = [
  { id: 'u1', name: '中建' },
  { id: 'u2', name: '广厦' },
]

let app: App | undefined
afterEach(() => app?.unmount())

function openBar(items: FilterItem[], props: object = {}) {
  const heard: string[] = []
  const hear = (name: string) => (value: unknown) =>
    heard.push(Array.isArray(value) ? name : `${name} ${String(value)}`)
  const page = document.createElement('div')
  const names = ['Input', 'OnChange', 'FilterOpen', 'FilterClose', 'ResetSlot']
  const handlers = Object.fromEntries(names.map((name) => [`on${name}`, hear(name)]))
  app = createApp({ render: () => h(FilterBar, { value: items, ...props, ...handlers }, { more: () => 'panel' }) })
  app.config.warnHandler = () => undefined
  app.mount(page)
  const tap = async (...texts: string[]) => {
    for (const text of texts) {
      const found = [...page.querySelectorAll<HTMLElement>('button, van-button')].filter(
        (each) => each.textContent.trim() === text,
      )
      if (!found.length) throw new Error(`There is no ${text}`)
      // Takes the last match, which is in the panel: the bar may show the same text.
      found.at(-1)!.click()
      await nextTick()
    }
  }
  return { heard, tap, page }
}

it('the bar reports and shows a choice from a list, and shows the filter name again when it is cleared', async () => {
  const unit = createListFilter('参建单位', units, 'name')
  const { heard, tap } = openBar([unit])
  await tap('参建单位', '广厦')
  expect([heard, unit.title, chosenFilterOption(unit)]).toEqual([
    ['FilterOpen 0', 'Input', 'OnChange 0', 'FilterClose 0'],
    '广厦',
    units[1],
  ])
  await tap('广厦', '全部')
  expect([unit.title, chosenFilterOption(unit)]).toEqual(['参建单位', undefined])
})

it('a filter opened before its options have arrived shows that they are loading, or the failure', async () => {
  const source = reactive({ data: undefined as unknown, failure: '', retry: () => undefined })
  const place = reactive(createCascaderFilter('部位', buildings(), { source }))
  const { tap, page } = openBar([place])
  await tap('部位')
  expect(page.textContent).toContain('努力加载中')
  source.failure = '网络异常'
  await nextTick()
  expect(page.querySelector('van-empty')?.getAttribute('description')).toBe('网络异常')
  source.data = buildings()
  await nextTick()
  await tap('A', 'A1', 'A12')
  expect(place.title).toBe('A-A1-A12')
})

it.each<[string, Partial<FilterItem>, boolean]>([
  ['a filter', {}, true],
  ['a filter without an entry that clears it', { hideAllItem: true }, true],
  ['a choice of what is listed, which is no filter', { hideAllItem: true, isScope: true }, false],
])('whether the bar marks a chosen option: %s', (_, more, isMarked) => {
  const { page } = openBar([createListFilter('单位', units, 'name', { selectedIndex: 1, ...(more as object) })])
  expect(page.querySelector('button')!.classList.contains('set')).toBe(isMarked)
})

it('the arrival of the options does not trigger what depends on the choice', () => {
  const unit = reactive(createListFilter<{ name: string }>('参建单位', [], 'name'))
  const query = computed(() => ({ unit: chosenFilterOption(unit) }))
  const before = query.value
  unit.data = units
  expect(query.value).toBe(before)
})

it('a tap on another filter changes the panel without closing it; a disabled filter leaves it open', async () => {
  const { heard, tap } = openBar([
    createListFilter('单位', units, 'name'),
    createSlotFilter('更多', 'more'),
    createListFilter('类型', units, 'name', { disabled: true }),
  ])
  await tap('单位', '更多', '类型', '更多')
  expect(heard).toEqual(['FilterOpen 0', 'FilterOpen 1', 'FilterClose 1'])
})

it('resetting a panel of the page emits `resetSlot` and no change', async () => {
  const { heard, tap } = openBar([createSlotFilter('更多', 'more')])
  await tap('更多', '重置', '更多', '确定')
  expect(heard).toEqual([
    'FilterOpen 0',
    'ResetSlot 0',
    'FilterClose 0',
    'FilterOpen 0',
    'Input',
    'OnChange 0',
    'FilterClose 0',
  ])
})

it.each([
  [['A', 'A1', 'A12'], 'A-A1-A12'],
  [['A', 'A1', 'B'], 'B'],
  [['A', 'A1', 'A1'], 'A-A1'],
  [['A', 'A1', 'A12', 'A2'], 'A-A2'],
])('a tap in a cascade clears the choices that do not belong to it: %j', async (taps, title) => {
  const place = createCascaderFilter('部位', buildings(), { showConfirm: true })
  const { tap } = openBar([place])
  await tap('部位', ...taps, '确定')
  expect(place.title).toBe(title)
})

it('the first tap in a preset cascade clears the columns to the right', async () => {
  const entries = buildings()
  const place = createCascaderFilter('部位', entries, { showConfirm: true })
  place.cascaderObject[1].selectedIndex = 0
  Object.assign(place.cascaderObject[2], { selectedIndex: 0, list: entries[0]!.children })
  const { tap } = openBar([place])
  await tap('部位', 'B', '确定')
  expect(chosenCascaderEntries(place).map(({ title }) => title)).toEqual(['B'])
})

it('a cascade discards taps that were not confirmed', async () => {
  const place = createCascaderFilter('部位', buildings(), { showConfirm: true })
  const { tap } = openBar([place, createListFilter('单位', units, 'name')])
  const chosen = () => chosenCascaderEntries(place).map(({ title }) => title)
  await tap('部位', 'A', 'A1', '确定', 'A-A1', 'B', 'A-A1')
  expect(chosen()).toEqual(['A', 'A1'])
  await tap('A-A1', 'B', 'B1', '单位', '广厦')
  expect(chosen()).toEqual(['A', 'A1'])
  await tap('A-A1', 'B', '确定')
  expect(chosen()).toEqual(['B'])
})

it('a cascade keeps entries that arrive while its panel is open', async () => {
  const place = reactive(createCascaderFilter<CascaderEntry>('部位', [], { showConfirm: true }))
  const { tap } = openBar([place])
  await tap('部位')
  place.cascaderObject[1].list = buildings()
  await nextTick()
  await tap('A', '部位', '部位', 'B', '确定')
  expect(place.title).toBe('B')
})

it('a cascade without a confirm button reports a leaf at once, but not an entry with children', async () => {
  const place = createCascaderFilter('部位', buildings())
  const { heard, tap } = openBar([place], { everyTimeCloseEmit: true })
  await tap('部位', 'A')
  expect([place.title, heard]).toEqual(['A', ['FilterOpen 0']])
  heard.length = 0
  await tap('C')
  expect([place.title, heard]).toEqual(['C', ['Input', 'OnChange 0', 'FilterClose 0']])
})

it('with `everyTimeCloseEmit` closing a cascade reports its choice, but opening another filter discards it', async () => {
  const place = createCascaderFilter('部位', buildings(), { showConfirm: true })
  const { heard, tap, page } = openBar([place, createListFilter('单位', units, 'name')], { everyTimeCloseEmit: true })
  await tap('部位', 'A')
  page.querySelector<HTMLElement>('.shade')!.click()
  expect([place.title, heard]).toEqual(['A', ['FilterOpen 0', 'Input', 'OnChange 0', 'FilterClose 0']])
  await nextTick()
  await tap('A', 'B', '单位', '广厦')
  expect([place.title, ...chosenCascaderEntries(place).map(({ title }) => title)]).toEqual(['A', 'A'])
})
