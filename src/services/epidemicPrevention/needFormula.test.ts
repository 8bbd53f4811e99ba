import { expect, it } from 'vitest'
import { calculateNeededQuantity } from './needFormula'

it.each<[formula: string, workers: number, need: number | null]>([
  ['([已返工人数]+3)/8*2-1', 41, 10],
  ['-([已返工人数]-44)*1.5', 41, 4.5],
  ['[已返工人数]*0.3', 41, 12.3],
  ['[已返工人数] * 2 + 10', 25, 60],
  ['[已返工人数]/3', 10, 10 / 3],
  ['0.1+0.2', 0, 0.3],
  ['10-4-3', 0, 3],
  ['2*-3', 0, -6],
  ['5/([已返工人数]-41)', 41, null],
])('the formula %s with %d workers gives %s', (formula, workers, need) => {
  expect(calculateNeededQuantity(formula, workers).need).toBe(need)
})

it.each(['[已返工人数]+[已返工人数]', '2+', '(2', '2 3', '1e3', '.5', '2.', '+2', '--2', 'alert(1)', ' ', '2**3'])(
  'the text "%s" is rejected as a formula',
  (formula) => {
    expect(() => calculateNeededQuantity(formula, 4)).toThrow('公式有误')
  },
)
