import { expect, it, vi } from 'vitest'
import { watchBackSwipes } from './backKey'

const pressBack = vi.fn()
watchBackSwipes(window, pressBack)

it.each([
  ['a page', '<p></p>', true],
  ['the knob of a slider', '<div role="slider"><i></i></div>', false],
  ['a film that can be wound', '<video controls></video>', false],
  ['a table whose first columns are out of sight', '<div data-pushed><p></p></div>', false],
])('a swipe from the edge over %s goes back: %j', (_, markup, goesBack) => {
  document.body.innerHTML = markup
  const pushed = document.querySelector<HTMLElement>('[data-pushed]')
  if (pushed) pushed.scrollLeft = 200
  const touched = document.querySelector(':is(p, i, video)')!
  for (const [type, clientX] of [['touchstart', 20] as const, ['touchend', 160] as const]) {
    const touch = [{ clientX, clientY: 300 }]
    touched.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { touches: touch, changedTouches: touch }))
  }
  expect(pressBack.mock.calls.length > 0).toBe(goesBack)
  pressBack.mockClear()
})
