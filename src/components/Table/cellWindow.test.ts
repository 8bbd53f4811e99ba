import { expect, test } from 'vitest'
import { extendDrawnRange, indexRangeBetween } from './cellWindow'

const heights = [40, 60, 40, 100, 40]

test.each([
  [-500, -10, 0, 0],
  [-400, 41, 0, 2],
  [100, 140, 2, 3],
  [139, 141, 2, 4],
  [900, 1000, 4, 5],
])('the blocks between %i and %i px', (from, to, first, end) => {
  expect(indexRangeBetween(from, to, heights.length, (place) => heights[place]!)).toEqual({ first, end })
})

test.each([
  ['begins with the visible blocks', [0, 1], [10, 14], [6, 18], '10-12 10-14 10-16 10-18 8-18 6-18 6-18'],
  ['drops blocks far above the visible part', [0, 9], [7, 11], [3, 15], '3-11 3-13 3-15 3-15'],
  ['grows upwards when the user scrolls up', [8, 18], [7, 11], [3, 15], '6-15 4-15 3-15 3-15'],
  ['becomes empty with the table', [0, 4], [0, 0], [0, 0], '0-0 0-0'],
] as const)('the drawn range %s', (_, [first, end], sight, target, steps) => {
  const range = ([from, to]: readonly [number, number]) => ({ first: from, end: to })
  let current = { first, end } as { first: number; end: number }
  const seen = steps.split(' ').map(() => {
    current = extendDrawnRange(current, range(sight), range(target), 2)
    return `${current.first}-${current.end}`
  })
  expect(seen.join(' ')).toBe(steps)
})
