import { expect, it } from 'vitest'
import { planDotIndexAt } from './dots'

const area = { left: 20, top: 100, width: 400, height: 200 }
/** On the plan, their middles lie at 45,25 px and 65,25 px. */
const dots = [
  { left: 10, top: 10 },
  { left: 15, top: 10 },
]

it.each([
  ['on the middle of the first dot finds that dot', 45, 25, 0],
  ['nearer to the second dot finds that dot', 57, 25, 1],
  ['in reach of the first dot alone finds that dot', 32, 25, 0],
  ['out of reach finds no dot', 25, 25, -1],
])('a tap %s', (_, x, y, dot) => {
  expect(planDotIndexAt(dots, area, { clientX: area.left + x, clientY: area.top + y })).toBe(dot)
})
