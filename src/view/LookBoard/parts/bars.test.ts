import { expect, it } from 'vitest'
import { barsOf } from './bars'

it('puts the longest bar at the top, also where nobody has named what it stands for', () => {
  const answer = [{ name: '一期', own: 1, others: 2 }, { name: null, own: 4, others: 0 }]
  const { rows, chart } = barsOf(answer, ({ name }) => name, [
    { name: '集团', color: '#46B2FC', value: ({ own }) => own }, { name: '区域', color: '#5BCC85', value: ({ others }) => others },
  ])
  expect(rows.map(({ name }) => name)).toEqual([null, '一期'])
  expect(chart).toMatchObject({ categories: ['', '一期'], isStacked: true, series: [{ values: [4, 1] }, { values: [0, 2] }] })
})
