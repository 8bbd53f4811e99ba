import { expect, test } from 'vitest'
import { conversionHandle, tableHandle } from './columns'

test.each([[12_345, '1.2345'], [20_000, '2'], [0, '0'], [undefined, '0']])('%s in ten thousands is %s', (count, text) => {
  expect(conversionHandle(count)).toBe(text)
})

test.each([[79, 'warn'], [80, false]])('a rate of %i has the look %j', (rate, look) => {
  expect(tableHandle(rate)).toMatchObject({ children: `${rate}%`, props: { class: look } })
})
