import { expect, it } from 'vitest'
import { axisFor, isEmpty, shareOf, tableOf } from './chart'

const series = (values: number[], unit?: string) => ({ name: '记录', values, color: '#000000', unit })

it.each([
  ['numbers', [series([12, 33])], false, { max: 35, stepSize: 7 }],
  ['a stack', [series([12, 33]), series([40, 3])], true, { max: 55, stepSize: 11 }],
  ['rates', [series([12.5], '%')], false, { max: 100, stepSize: 20 }],
  ['nothing', [series([0, 0])], false, { max: 5, stepSize: 1 }],
])('gives %s an axis of five intervals', (_, all, isStacked, axis) => {
  expect(axisFor(all, isStacked)).toEqual(axis)
})

it('tells a screen reader what the drawing shows', () => {
  const slices = [{ name: '日常检查', value: 2, color: '' }, { name: '工序验收', value: 1, color: '' }]
  expect(tableOf({ kind: 'pie', slices })[1]).toEqual(['日常检查', '2', '66.7%'])
  expect(tableOf({ kind: 'columns', categories: ['7', '8'], series: [series([80], '%')] }))
    .toEqual([['', '记录'], ['7', '80%'], ['8', '0%']])
})

it('has nothing to draw where all is zero', () => {
  const slices = [{ name: '日常检查', value: 0, color: '' }]
  expect(isEmpty({ kind: 'doughnut', slices })).toBe(true)
  expect(shareOf(0, slices)).toBe('0%')
})
