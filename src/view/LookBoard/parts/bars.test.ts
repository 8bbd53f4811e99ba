import { expect, it } from 'vitest'
import { createSortedBarChart } from './bars'

it('the longest bar is at the top, even if its row has no name', () => {
  const answer = [
    { name: '一期', own: 1, others: 2 },
    { name: null, own: 4, others: 0 },
  ]
  const { rows, chart } = createSortedBarChart(answer, ({ name }) => name, [
    { name: '集团', color: '#46B2FC', value: ({ own }) => own },
    { name: '区域', color: '#5BCC85', value: ({ others }) => others },
  ])
  expect(rows.map(({ name }) => name)).toEqual([null, '一期'])
  expect(chart).toMatchObject({
    categories: ['', '一期'],
    isStacked: true,
    series: [{ values: [4, 1] }, { values: [0, 2] }],
  })
})

it('missing numbers count as 0, and numbers sent as text are read', () => {
  const answer: { own?: number | string; others?: number }[] = [{ own: 3 }, { own: '1', others: 9 }, {}]
  const value = (field: 'own' | 'others') => (row: (typeof answer)[number]) => row[field] as number
  const { chart } = createSortedBarChart(answer, () => '', [
    { name: '', color: '', value: value('own') },
    { name: '', color: '', value: value('others') },
  ])
  expect(chart.series.map(({ values }) => values)).toEqual([
    [1, 3, 0],
    [9, 0, 0],
  ])
})
