import { expect, it } from 'vitest'
import { axisWithFiveIntervals, sliceShareText, chartAsTable } from '@/components/dashboard/chart'
import { ENUMS } from '@/config/enums'
import type { ContractorCountRow, CheckItemCountRow } from '@/services/projectProblems'
import { problemsByContractorChart, roundedDownPercent, problemsByCheckItemRing } from './charts'

const rows = (...counts: number[]) => counts.map((Count, place) => ({ CheckItemName: `检查项${place + 1}`, Count }))

it('the ring shows eleven check items, and adds up the others in one slice', () => {
  const ring = problemsByCheckItemRing(
    '质量风险',
    rows(90, 70, 60, 40, 30, 30, 20, 20, 12, 8, 8, 6, 4, 2),
    ENUMS.analysisColorList,
  )
  const [, ...table] = chartAsTable(ring)
  expect(table).toHaveLength(12)
  expect([table[0], table.at(-1)]).toEqual([
    ['检查项1', '90', '22.50%'],
    ['其他', '12', '3.00%'],
  ])
  expect('slices' in ring && ring.slices.at(-1)!.color).toBe('#999999')
  expect(
    chartAsTable(problemsByCheckItemRing('', rows(...Array<number>(11).fill(1)), ENUMS.analysisColorList)),
  ).toHaveLength(12)
  expect(sliceShareText(0, [{ name: '', value: 0, color: '' }], 2)).toBe('0.00%')
})

it.each([
  [57 / 100, 1, 57],
  [0.9876, 1, 98],
  [29, 50, 58],
  [17, 20, 85],
  [2, 3, 66],
  [0, 0, 0],
  [1, 1, 100],
])('%d of %d, rounded down, is %d%%', (part, whole, percent) => expect(roundedDownPercent(part, whole)).toBe(percent))

const firm = (ShortName: string | null, ContractorsName: string, ACount: number, CCount = ACount) => ({
  ShortName,
  ContractorsName,
  ACount,
  BCount: ACount,
  CCount,
})

it('the contractor chart has short names, whole percentages and at least five categories', () => {
  const chart = problemsByContractorChart([
    firm('砺石建设工程', '', 50, 29),
    firm('桐川建工', '桐川建工有限公司', 7),
    firm('', '澄湾机电安装有限公司', 3, 0),
  ])
  expect(chart.shortNames).toEqual(['砺石建设工...', '桐川建工', '澄湾机电安...', '', ''])
  expect(
    chartAsTable(chart)
      .slice(1)
      .map(([name, , rate]) => [name, rate]),
  ).toEqual([
    ['砺石建设工程', '58.00%'],
    ['桐川建工', '100.00%'],
    ['澄湾机电安装有限公司', '0.00%'],
  ])
})

it('counts that the server leaves out are shown as 0', () => {
  const name = { ShortName: '甲', ContractorsName: '甲' }
  expect(chartAsTable(problemsByContractorChart([name as ContractorCountRow])).at(-1)).toEqual(['甲', '0', '0.00%'])
  expect(
    chartAsTable(
      problemsByCheckItemRing('', [{ CheckItemName: '套管' } as CheckItemCountRow, ...rows(4)], ['#111']),
    ).slice(1),
  ).toEqual([
    ['套管', '0', '0.00%'],
    ['检查项1', '4', '100.00%'],
  ])
})

it.each([
  [7, { max: 10, stepSize: 2 }],
  [3, { max: 5, stepSize: 1 }],
  [0, { max: 5, stepSize: 1 }],
])('the axis of contractors with at most %d problems', (most, axis) => {
  expect(axisWithFiveIntervals(problemsByContractorChart([firm('', '甲', most)]).series.slice(0, 1))).toEqual(axis)
})
