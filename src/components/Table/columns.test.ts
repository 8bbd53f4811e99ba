import { expect, test } from 'vitest'
import { conversionHandle, PERCENTAGE_COLUMN, tableHandle, withZeroForMissingCounts } from './columns'

test.each([
  [12_345, '1.2345'],
  [20_000, '2'],
  [0, '0'],
  [undefined, '0'],
])('%s in ten thousands is %s', (count, text) => {
  expect(conversionHandle(count)).toBe(text)
})

test.each([
  [79, 'warn'],
  [80, false],
])('a rate of %i gets the class %j', (rate, look) => {
  expect(tableHandle(rate)).toMatchObject({ children: `${rate}%`, props: { class: look } })
})

test('a missing count becomes 0, a missing name or rate stays missing', () => {
  const row: { name?: string; late?: number | null; share?: number } = { late: null }
  expect(
    withZeroForMissingCounts(
      [row],
      [
        { title: '', key: 'name', fixed: true },
        { title: '', key: 'late', orderBy: '' },
        { title: '', key: 'share', ...PERCENTAGE_COLUMN },
      ],
    ),
  ).toEqual([{ late: 0 }])
})
