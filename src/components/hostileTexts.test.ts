import { afterEach, expect, it, vi } from 'vitest'
import { type App, type Component, createApp, h, nextTick } from 'vue'
import { HOSTILE_TEXTS, showsHostileTextsAsText } from '../../tests/support/hostileTexts'
import type { Chart } from './dashboard/chart'
import ChartData from './dashboard/ChartData.vue'
import ChartView from './dashboard/ChartView.vue'
import FigureRow from './dashboard/FigureRow.vue'
import { FactRow, HistoryList } from './detail'
import RecordRow from './RecordRow/index.vue'
import Table from './Table/index.vue'

vi.mock('./dashboard/drawing', () => ({ drawChart: () => ({ destroy: () => undefined }) }))

const texts = [...HOSTILE_TEXTS]
const all = texts.join('\n')
const series = texts.map((name) => ({ name, values: texts.map((_, index) => index + 1), color: all, unit: all }))
const columns: Chart = { kind: 'columns', categories: texts, series }
const ring: Chart = { kind: 'pie', slices: texts.map((name) => ({ name, value: 1, color: all })) }

let app: App
afterEach(() => {
  app.unmount()
  document.body.replaceChildren()
})

/** Add a line here for every component that shows texts written by users. */
it.each<[name: string, component: Component, props: Record<string, unknown>]>([
  ['a chart of columns', ChartView, { chart: columns, label: all, legend: true }],
  ['a chart of bars', ChartView, { chart: { ...columns, kind: 'bars' }, label: all, legend: texts }],
  ['a ring', ChartView, { chart: ring, label: all, legend: true }],
  ['the figures behind a chart', ChartData, { chart: columns, label: all, open: true }],
  ['figures', FigureRow, { figures: [{ caption: all, value: all, unit: all }] }],
  [
    'a table',
    Table,
    {
      tableTH: [
        { title: all, dec: all, key: 'Name', fixed: true },
        { title: all, key: 'Text' },
      ],
      value: [{ Name: all, Text: all }],
    },
  ],
  ['an empty table', Table, { emptyText: all }],
  ['a fact', FactRow, { label: all, value: all }],
  ['a history', HistoryList, { entries: [{ name: all, text: all, time: all, head: all }] }],
  ['a record', RecordRow, { title: all, kind: all, place: all }],
])('%s shows markup in texts of users as plain text', async (_name, component, props) => {
  app = createApp({ render: () => h(component, props) })
  // Hides warnings about the UI library's components, which this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(document.body.appendChild(document.createElement('div')))
  await nextTick()
  await vi.waitFor(() => expect(showsHostileTextsAsText(document.body)).toBe(true))
})
