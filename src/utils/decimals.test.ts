import { expect, it } from 'vitest'
import { isExactSum, keepDecimalCharacters, roundedText, productOfDecimals, sumOfDecimals } from './decimals'

it.each([
  [[0.1, 0.2], 0.3],
  [['1780.10', 319.95], 2100.05],
  [[12, '-0.5', '.25'], 11.75],
  [[], 0],
  [[1e-7, 1], 1.0000001],
  [['1', ''], null],
  [[null], null],
  [['1e3'], null],
  [['三百'], null],
])('the sum of %j is %j', (values, sum) => expect(sumOfDecimals(values)).toBe(sum))

it.each([
  ['12.345', '86.5', 1067.8425],
  [3.2, 150.25, 480.8],
  ['-1.25', 42.4, -53],
  [8000, 0.93, 7440],
  ['', 5, null],
  [2, '两', null],
])('%j × %j is %j', (one, other, product) => expect(productOfDecimals(one, other)).toBe(product))

it.each([
  ['2100.05', ['1780.10', '319.95'], true],
  [2100.05, ['1780.10', '319.94'], false],
  ['0', [], true],
  ['5', [], false],
  ['5', ['5', ''], false],
  ['341.09', ['161.85', '179.24'], true],
  [null, [], false],
])('the whole %j is the sum of %j: %j', (whole, parts, holds) => expect(isExactSum(whole, parts)).toBe(holds))

it.each([
  [910.455, '910.46'],
  [-910.455, '-910.46'],
  [-0.001, '0.00'],
])('%j rounded is %j', (value, text) => expect(roundedText(value)).toBe(text))

it.each([
  ['-12.5', '-12.5'],
  ['1-2.3.4', '12.34'],
  ['¥1,204.30元', '1204.30'],
  ['-2。5', '-2.5'],
  ['=cmd', ''],
])('from the typed text %j remains %j', (typed, number) => expect(keepDecimalCharacters(typed)).toBe(number))
