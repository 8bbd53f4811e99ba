import { expect, test } from 'vitest'
import { countPosition } from './place'

test.each([
  [
    { clickX: 0, clickY: 300 },
    { left: 0, top: 244, pointerLeft: 0, below: false },
  ],
  [
    { clickX: 20, clickY: 300 },
    { left: 0, top: 244, pointerLeft: 20, below: false },
  ],
  [
    { clickX: 60, clickY: 300 },
    { left: 20, top: 244, pointerLeft: 40, below: false },
  ],
  [
    { clickX: 345, clickY: 300 },
    { left: 290, top: 244, pointerLeft: 55, below: false },
  ],
  [
    { clickX: 380, clickY: 300 },
    { left: 290, top: 244, pointerLeft: 90, below: false },
  ],
  [
    { clickX: 200, clickY: 10 },
    { left: 160, top: 22, pointerLeft: 40, below: true },
  ],
])('places the buttons for a tap at %j', (point, position) => {
  expect(countPosition({ ...point, pageWidth: 400, pageHeight: 600 })).toEqual(position)
})
