import { expect, it } from 'vitest'
import { createFillInFields, type FillInField, recalculateFormulaFields, withFormulaResultsFromStoredValues } from '.'
import { evaluateFormula } from './formulas'

const values: Record<string, string | number | null> = {
  直径: '0.7',
  桩长: 17.5,
  空: '',
  无: null,
  零: 0,
  式: '2*3',
  '层]': '4',
  大: 1e21,
  半: '1.005',
}

it.each<[formula: string | null | undefined, result: string | number]>([
  ['[直径]*[桩长]', 12.25],
  ['0.1 + 0.2', '0.30'],
  ['1/3', '0.33'],
  ['[半]', '1.00'],
  ['2.504', '2.50'],
  ['2.5', 2.5],
  ['-3/-4', 0.75],
  ['7-2-1', 4],
  ['8/4/2', 1],
  ['2+3*4', 14],
  ['-(2+3)*+4', -20],
  ['2*-3', -6],
  ['[式]+1', 7],
  ['.5+5.+1e-1+1E+1', 15.6],
  ['[大]', 1e21],
  ['[层]]', 4],
  [' 1\t+\n2 ', 3],
  ['1/0', ''],
  ['0/0', ''],
  ['[桩长]/[零]', ''],
  ['[空]', ''],
  ['[无]+1', ''],
  ['[谁]', ''],
  ['2 3', ''],
  ['2(3)', ''],
  ['(2', ''],
  ['2)', ''],
  ['2+', ''],
  ['', ''],
  [null, ''],
  [undefined, ''],
  ['2e', ''],
  ['2^3', ''],
  ['alert(1)', ''],
  ['[constructor]', ''],
  ['1　+ 2', ''],
])('the formula %j gives %j', (formula, result) => {
  expect(evaluateFormula(formula, (name) => (Object.hasOwn(values, name) ? values[name] : undefined))).toBe(result)
})

it('a formula with too many nested parentheses gives an empty text', () =>
  expect(evaluateFormula('('.repeat(100_000), () => '')).toBe(''))

const fieldsWith = (values: Record<string, string>, formulas: Record<string, string>): FillInField[] => {
  const names = [...Object.keys(formulas), ...Object.keys(values)]
  const entries = names.map((name, Number) => ({
    ParameterExtID: name,
    ParameterExtName: name,
    IsMust: false,
    Number,
    ParameterExtValue: formulas[name] ? JSON.stringify({ fillingInMethod: '2', formulaInfo: formulas[name] }) : '',
  }))
  return createFillInFields(entries, (id) => values[id])
}
const shown = (fields: readonly FillInField[]) =>
  Object.fromEntries(fields.map(({ ParameterExtName, value }) => [ParameterExtName, value]))
const concrete = { 体积: '[截面积]*[桩长]', 截面积: '[直径]*[直径]*0.785' }

it('formulas are recalculated in any order, and use the rounded results of other formulas', () => {
  const fields = fieldsWith({ 直径: '0.7', 桩长: '17.5' }, concrete)
  recalculateFormulaFields(fields)
  expect(shown(fields)).toMatchObject({ 体积: 6.65, 截面积: '0.38' })
  fields[2]!.value = ''
  recalculateFormulaFields(fields)
  expect(shown(fields)).toMatchObject({ 体积: '', 截面积: '' })
})

it('formulas that depend on each other in a circle stay empty, and the others are calculated', () => {
  const fields = fieldsWith(
    { 甲: '1' },
    { 一: '[二]+1', 二: '[三]', 三: '[一]', 四: '[四]', 五: '[甲]+1', 六: '[一]+[甲]' },
  )
  recalculateFormulaFields(fields)
  expect(shown(fields)).toEqual({ 甲: '1', 一: '', 二: '', 三: '', 四: '', 五: 2, 六: '' })
})

it('formulas of a stored pile use its stored values', () => {
  const fields = fieldsWith({ 直径: '0.7', 桩长: '10' }, concrete)
  fields[1]!.value = '2'
  expect(shown(withFormulaResultsFromStoredValues(fields))).toMatchObject({ 体积: 20, 截面积: '0.38' })
})
