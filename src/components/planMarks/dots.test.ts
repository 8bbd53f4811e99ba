import { expect, it } from 'vitest'
import { dotAt } from './dots'

const area = { left: 20, top: 100, width: 400, height: 200 }
/** Their middles lie 5 px right of and below 40,20 and 60,20 on the plan. */
const dots = [
  { left: 10, top: 10 },
  { left: 15, top: 10 },
]

it.each([
  ['its middle', 45, 25, 0],
  ['nearer to the second', 57, 25, 1],
  ['in reach of the first alone', 32, 25, 0],
  ['out of reach', 25, 25, -1],
])('a finger at %s', (_, x, y, dot) => {
  expect(dotAt(dots, area, { clientX: area.left + x, clientY: area.top + y })).toBe(dot)
})
