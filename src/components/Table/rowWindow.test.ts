import { expect, test } from 'vitest'
import { windowOf } from './rowWindow'

const heights = [40, 60, 40, 100, 40]

test.each([
  [-500, -10, { first: 0, end: 0, above: 0, below: 280 }],
  [-400, 41, { first: 0, end: 2, above: 0, below: 180 }],
  [100, 140, { first: 2, end: 3, above: 100, below: 140 }],
  [139, 141, { first: 2, end: 4, above: 100, below: 40 }],
  [900, 1000, { first: 5, end: 5, above: 280, below: 0 }],
])('from %i to %i px', (top, bottom, part) => {
  expect(windowOf(heights, top, bottom)).toEqual(part)
})
