import { beforeEach, expect, it, vi } from 'vitest'
import { DatePicker, Popup } from 'vant'
import { type Component, createApp, h, nextTick, reactive, ref } from 'vue'
import { formatDate, type TreeNode } from '@/utils'
import { pause } from '@/utils/pause'
import { memoryPhone } from '../../tests/support/memoryPhone'
import Collapse from './Collapse/index.vue'
import ComTree from './ComTree/index.vue'
import TreeItem from './ComTree/treeItem.vue'
import DaySheet from './DaySheet/index.vue'
import FormFrame from './form/FormFrame.vue'
import TextField from './form/TextField.vue'
import ListTabs from './list/ListTabs.vue'
import PhotoGrid from './PicAdd/PhotoGrid.vue'
import PopView from './PopView/index.vue'
import QuickFilterTime from './QuickFilterTime/index.vue'
import Table from './Table/index.vue'
import TabMore from './TabMore/index.vue'
import TabStrip from './TabStrip.vue'
import Tree from './Tree/index.vue'

vi.stubGlobal(
  'ResizeObserver',
  class {
    observe() {}
    disconnect() {}
  },
)
beforeEach(() => memoryPhone.reset())

/** Mounts a component, taps the elements that match the selectors in turn, and returns the emitted events. */
async function tapped(component: Component, props: object, events: string[], taps: string[]) {
  const heard: unknown[][] = []
  const listeners = events.map((event) => [
    `on${event[0]!.toUpperCase()}${event.slice(1)}`,
    (...values: unknown[]) => heard.push([event, ...values]),
  ])
  const app = createApp({ render: () => h(component, { ...props, ...Object.fromEntries(listeners) }) })
  app.config.warnHandler = () => undefined
  const root = document.createElement('div')
  document.body.append(root)
  app.mount(root)
  for (const tap of taps) {
    const [selector = '', place = 0] = tap.split(' @')
    root.querySelectorAll<HTMLElement>(selector)[Number(place)]!.click()
    await nextTick()
  }
  app.unmount()
  return heard
}

const leaf: TreeNode = { title: '裂缝', index: '0-0', children: [], obj: { name: 'crack' } }
const branch: TreeNode = { title: '墙面', index: '0', children: [leaf], obj: { name: 'wall' } }
const period = { index: null, StartTime: '2026-05-01', EndTime: '2026-05-02' }
const rows = [{ name: '一期', count: 3 }]

it.each<[string, Component, object, string[], string[], unknown[][]]>([
  [
    'a section',
    Collapse,
    {},
    ['input'],
    ['button', 'button'],
    [
      ['input', false],
      ['input', true],
    ],
  ],
  ['a panel beside its anchor', PopView, { value: true }, ['input'], ['.mask'], [['input', false]]],
  ['an untouched number field', TextField, { label: '数量', modelValue: 36 }, ['update:modelValue'], [], []],
  [
    'the tab that is already open',
    TabMore,
    { list: [{ text: '全部' }] },
    ['input', 'on-item-click'],
    ['.more', '.panel button'],
    [
      ['input', 0],
      ['on-item-click', 0],
    ],
  ],
  [
    'a period',
    QuickFilterTime,
    { value: period },
    ['input', 'change'],
    ['.dates button', '.quick button @3'],
    ['input', 'change'].map((event) => [event, expect.objectContaining({ index: 4, title: '年' })]),
  ],
  [
    'a leaf of a tree',
    Tree,
    { data: [{ ...branch, _checked: true }] },
    ['item-click'],
    ['button @1'],
    [['item-click', leaf, 0, '0-0']],
  ],
  [
    'a leaf beside its branch',
    ComTree,
    { value: [branch], lastSelect: true },
    ['item-click'],
    ['.column button', '.column button @1'],
    [['item-click', leaf.obj]],
  ],
  [
    'an entry of a column',
    TreeItem,
    { data: { list: [branch] }, level: 2 },
    ['tree-item-click'],
    ['button'],
    [['tree-item-click', branch, 2, 0]],
  ],
  [
    'a row by its pinned cell',
    Table,
    { value: rows, tableTH: [{ title: '项目', key: 'name', fixed: true }] },
    ['clickHandle'],
    ['tbody button'],
    [['clickHandle', rows[0]]],
  ],
])('%s emits events only for what was tapped', async (_, component, props, events, taps, heard) => {
  expect(await tapped(component, props, events, taps)).toEqual(heard)
})

it('each tap on a table heading reverses the order, which the page has to apply', async () => {
  const orders: unknown[] = []
  const column = { title: '问题', key: 'count', orderBy: '' }
  const onSortClick = ({ orderBy }: typeof column) => orders.push(orderBy)
  await tapped(Table, { value: rows, tableTH: [column], onSortClick }, [], ['th button', 'th button', 'th button'])
  expect(orders).toEqual(['asc', 'desc', 'asc'])
})

it('the count on a tab follows its data', async () => {
  const tabs = ref([{ title: '待整改' }, { title: '待销项', count: 13 }])
  const app = createApp({ render: () => h(ListTabs, { modelValue: 0, tabs: tabs.value }) })
  const root = document.createElement('div')
  document.body.append(root)
  app.mount(root)
  await nextTick()
  tabs.value = [
    { title: '待整改', count: 2 },
    { title: '待销项', count: 12 },
  ]
  await nextTick()
  await nextTick()
  expect([...root.querySelectorAll('[role=tab]')].map(({ textContent }) => textContent.replace(/\s/g, ''))).toEqual([
    '待整改2',
    '待销项12',
  ])
  app.unmount()
})

/** Simulates a tap of a finger; `element.click()` would count as one by a script. */
const touch = (element: Element) => element.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }))

it('the second tap of a double tap does not choose the tab that has moved under the finger', async () => {
  const onChoose = vi.fn()
  const app = createApp({ render: () => h(TabStrip as Component, { tabs: ['待整改', '待销项'], chosen: 0, onChoose }) })
  const root = document.createElement('div')
  app.mount(root)
  // Vue may ignore an event from the millisecond in which its listener was added.
  await pause(2)
  Object.defineProperty(root.querySelector('[role=tablist]'), 'scrollWidth', { value: 400 })
  root.querySelectorAll('[role=tab]').forEach(touch)
  expect(onChoose.mock.calls).toEqual([[0]])
  app.unmount()
})

it('the second tap of a double tap does not choose from the tree column that has moved under the finger', async () => {
  const onItemClick = vi.fn()
  const app = createApp({ render: () => h(ComTree as Component, { value: [branch], lastSelect: true, onItemClick }) })
  const root = document.createElement('div')
  app.mount(root)
  await pause(2)
  touch(root.querySelector('.column button')!)
  await nextTick()
  touch(root.querySelector('.column:last-child button')!)
  expect(onItemClick).not.toHaveBeenCalled()
  app.unmount()
})

it('a date picker begins with today if its field holds no valid day', async () => {
  const onChoose = vi.fn()
  const sheet = () => h(DaySheet, { title: '整改期限', day: '尽快', open: true, onChoose })
  const app = createApp({ render: sheet }).use(Popup).use(DatePicker)
  app.mount(document.createElement('div'))
  await nextTick()
  document.querySelector<HTMLElement>('.van-picker__confirm')!.click()
  await nextTick()
  expect(onChoose).toHaveBeenCalledWith(formatDate(new Date(), 'yyyy-MM-dd'))
  app.unmount()
})

it('the enter key in a number field does not send the form', () => {
  const number = () => h('input', { inputmode: 'numeric' })
  const app = createApp({ render: () => h(FormFrame as never, { form: { ready: true } }, { default: number }) })
  app.config.warnHandler = () => undefined
  const root = document.createElement('div')
  app.mount(root)
  const key = new KeyboardEvent('keypress', { key: 'Enter', bubbles: true, cancelable: true })
  root.querySelector('input')!.dispatchEvent(key)
  expect(key.defaultPrevented).toBe(true)
  app.unmount()
})

it('quick taps remove each photo that they hit, but a double tap removes only one', async () => {
  const modelValue = reactive(['a', 'b', 'c', 'd'].map((source) => ({ source })))
  const app = createApp({ render: () => h(PhotoGrid, { modelValue, maxLength: 9 }) })
  app.config.warnHandler = () => undefined
  const root = document.createElement('div')
  app.mount(root)
  for (const [place, clientX] of [
    [2, 250],
    [0, 80],
    [0, 82],
  ] as const) {
    root.querySelectorAll('.remove')[place]!.dispatchEvent(new MouseEvent('click', { clientX }))
    await nextTick()
  }
  app.unmount()
  expect(modelValue.map(({ source }) => source)).toEqual(['b', 'd'])
})
