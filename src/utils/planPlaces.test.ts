import { expect, it } from 'vitest'
import { planPlaceOfTouch } from './planPlaces'

it.each([
  ['on a plan of whole pixels', 375, 187, undefined, 49.86666666666667],
  ['between two pixels', 375.4, 100, undefined, 26.63825253063399],
  ['with the plan size rounded to whole pixels', 375.4, 100, 2, 26.666666666666668],
  ['at the far edge', 375.4, 375.3, 2, 100],
  ['before the near edge', 375, -1, undefined, 0],
])('returns the place of a touch %s', (_, width, x, decimals, place) => {
  const area = { left: 20, top: 100, width, height: width }
  expect(planPlaceOfTouch(area, { clientX: 20 + x, clientY: 100 + x }, decimals)).toEqual({ left: place, top: place })
})
