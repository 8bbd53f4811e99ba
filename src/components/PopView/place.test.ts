import { expect, test } from 'vitest'
import { panelPositionBeside } from './place'

const screen = { width: 400, height: 800 }

test('opens towards the middle of the screen, with the arrow at the middle of the anchor', () => {
  expect(panelPositionBeside({ top: 700, left: 330, width: 50, height: 50 }, screen)).toEqual({
    above: true,
    style: { maxHeight: '668px', right: '20px', '--arrow-right': '25px', bottom: '116px' },
  })
  expect(panelPositionBeside({ top: 10, left: 20, width: 60, height: 44 }, screen)).toEqual({
    above: false,
    style: { maxHeight: '714px', left: '20px', '--arrow-left': '30px', top: '70px' },
  })
})
