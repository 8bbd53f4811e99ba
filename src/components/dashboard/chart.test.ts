import { afterEach, expect, it, vi } from 'vitest'
import { spreadLabelPositions } from './besideLabels'
import {
  axisWithFiveIntervals,
  barChartAxis,
  isChartEmpty,
  chartNameLines,
  sliceShareText,
  createChartSlices,
  chartAsTable,
} from './chart'
import { periodNameOfCode, periodRequestFields } from './terms'

const series = (values: number[], unit?: string) => ({ name: '记录', values, color: '#000000', unit })

it.each([
  ['numbers', [series([12, 33])], { max: 35, stepSize: 7 }],
  ['rates', [series([12.5], '%')], { max: 100, stepSize: 20 }],
  ['nothing', [series([0, 0])], { max: 5, stepSize: 1 }],
])('the axis for %s has five intervals', (_, all, axis) => {
  expect(axisWithFiveIntervals(all)).toEqual(axis)
})

it.each([
  ['stacked bars', [series([12, 33]), series([40, 3])], true, { max: 60, stepSize: 20 }],
  ['bars side by side', [series([12, 33]), series([40, 3])], false, { max: 40, stepSize: 10 }],
  ['a single record', [series([1, 0])], false, { max: 1, stepSize: 1 }],
])('the axis for %s has round numbers', (_, all, isStacked, axis) => {
  expect(barChartAxis({ kind: 'bars', categories: ['a', 'b'], series: all, isStacked })).toEqual(axis)
})

it('a long name beside a bar is broken into lines', () => {
  expect(chartNameLines('滨江澜庭二期住宅及幼儿园', 6)).toEqual(['滨江澜庭二期', '住宅及幼儿园'])
  expect(chartNameLines('滨江澜庭二期住宅及幼儿园东', 6)[2]).toBe('东')
  expect(chartNameLines('粤港澳大湾区城市更新区域')).toHaveLength(1)
})

it('the table for screen readers holds the figures of the chart', () => {
  const slices = [
    { name: '日常检查', value: 2, color: '' },
    { name: '工序验收', value: 1, color: '' },
  ]
  expect(chartAsTable({ kind: 'pie', slices })[1]).toEqual(['日常检查', '2', '66.7%'])
  expect(chartAsTable({ kind: 'columns', categories: ['7', '8'], series: [series([80], '%')] })).toEqual([
    ['', '记录'],
    ['7', '80%'],
    ['8', '0%'],
  ])
})

it('a ring whose values are all 0 counts as empty', () => {
  const slices = [{ name: '日常检查', value: 0, color: '' }]
  expect(isChartEmpty({ kind: 'doughnut', slices })).toBe(true)
  expect(sliceShareText(0, slices)).toBe('0%')
})

it.each([
  ['more rows than `most` adds up the others', 3, false, ['a', 'b', 'c', '其他']],
  ['as many rows as `most` adds no further slice', , false, ['a', 'b', 'c', 'd', 'e']],
  ['as many rows as `most`, with `always`, adds an empty slice', 5, true, ['a', 'b', 'c', 'd', 'e', '其他']],
])('slices: %s', (_, most, always, names) => {
  const rows = [...'abcde'].map((name) => ({ name, value: 2 }))
  const slices = createChartSlices(rows, ['red', 'blue', 'green', 'grey'], most, always)
  expect(slices.map(({ name }) => name)).toEqual(names)
  expect([slices[1]!.color, slices[3]!.color]).toEqual(['blue', 'grey'])
  expect(slices.reduce((sum, { value }) => sum + value, 0)).toBe(10)
})

it('overlapping labels are moved apart, but not out of the drawing', () => {
  expect(spreadLabelPositions([5, 6, 40, 99], 10, [0, 100])).toEqual([5, 15, 40, 99])
  expect(spreadLabelPositions([95, 96, 97], 10, [0, 100])).toEqual([80, 90, 100])
})

afterEach(() => {
  vi.useRealTimers()
})

it.each([
  ['2026-02-10', '上季度', '2025/10/01 00:00:00', '2025/12/31 23:59:59'],
  ['2028-03-31', '上月', '2028/02/01 00:00:00', '2028/02/29 23:59:59'],
  ['2028-03-31', '上季度', '2027/10/01 00:00:00', '2027/12/31 23:59:59'],
  ['2026-05-31', '本季度', '2026/04/01 00:00:00', '2026/06/30 23:59:59'],
  ['2026-01-01', '昨日', '2025/12/31 00:00:00', '2025/12/31 23:59:59'],
  ['2026-01-31', '上年', '2025/01/01 00:00:00', '2025/12/31 23:59:59'],
] as const)('on %s, the period %s begins on %s', (today, term, StartTime, EndTime) => {
  vi.useFakeTimers({ now: new Date(`${today}T12:00`) })
  expect(periodRequestFields(term)).toEqual({ StartTime, EndTime })
})

it('"全部" has no dates, and a region period is found by its code', () => {
  expect(JSON.stringify([periodRequestFields('全部'), periodRequestFields('全部', null)])).toBe(
    '[{},{"StartTime":null,"EndTime":null}]',
  )
  expect([periodNameOfCode('6'), periodNameOfCode(7), periodNameOfCode('9'), periodNameOfCode()]).toEqual([
    '本月',
    '上年',
    '上周',
    '上周',
  ])
})
