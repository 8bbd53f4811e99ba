/*
 * Mounts the frame with hand-made loader states and compares its whole text. A missing total must
 * appear as "--", but a total of 0 as "0".
 */
import { expect, it } from 'vitest'
import { createApp, h } from 'vue'
import type { ReportFiguresLoader } from './choice'
import FigureFrame from './FigureFrame.vue'

it.each([
  ['nothing if there is nothing to load', {}, ''],
  ['the period while the first figures are loading', { loading: true }, '上周合格率--%'],
  ['totals with their unit', { data: { totals: [0], lines: [] } }, '上周合格率0%'],
])('shows %s', (_, state, text) => {
  // The defaults describe an idle loader without data; each case overrides only what it is about.
  const source = {
    choice: '上周',
    loading: false,
    outdated: false,
    failure: '',
    ...state,
  } as unknown as ReportFiguresLoader<'上周', object>
  const root = document.createElement('div')
  createApp({
    render: () => h(FigureFrame, { source, terms: ['上周'], captions: [{ text: '合格率', unit: '%' }] }),
  }).mount(root)
  expect(root.textContent).toBe(text)
})
