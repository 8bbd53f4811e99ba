import { expect, test } from 'vitest'
import { sortOrderAfterTap, type SortOrder, sortByNumber } from './sorting'

test('a column sorts ascending first, then the other way at each tap', () => {
  expect(sortOrderAfterTap()).toBe('asc')
  expect(sortOrderAfterTap('asc')).toBe('desc')
  expect(sortOrderAfterTap('desc')).toBe('asc')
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
  const names = (order: SortOrder) =>
    sortByNumber(rows, ([, value]) => value, order)
      .map(([name]) => name)
      .join('')
  expect(names('asc')).toBe('gaedcbf')
  expect(names('desc')).toBe('cdaegbf')
})
