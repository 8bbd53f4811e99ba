import { expect, test } from 'vitest'
import { orderAfterTap, type Order, sortByNumber } from './sorting'

test('a column sorts ascending first, then the other way at each tap', () => {
  expect(orderAfterTap()).toBe('asc')
  expect(orderAfterTap('asc')).toBe('desc')
  expect(orderAfterTap('desc')).toBe('asc')
})

test('numbers sort by value, also as text; equal rows keep their order, rows without a number come last', () => {
  const rows = [
    ['a', '9.5'],
    ['b', null],
    ['c', 100],
    ['d', '10'],
    ['e', 9.5],
    ['f', ''],
    ['g', -2],
  ] as const
  const names = (order: Order) =>
    sortByNumber(rows, ([, value]) => value, order)
      .map(([name]) => name)
      .join('')
  expect(names('asc')).toBe('gaedcbf')
  expect(names('desc')).toBe('cdaegbf')
})
