import { expect, it } from 'vitest'
import { keepAboveKeyboard } from './keyboard'

it('the screen ends above an open keyboard, and keeps its height when the user only zooms in', () => {
  let covered = ''
  const page = {
    clientHeight: 800,
    style: {
      setProperty: (_: string, height: string) => {
        covered = height
      },
    },
    ownerDocument: { defaultView: { scrollTo() {} } },
  }
  const screen = Object.assign(new EventTarget(), { height: 800, scale: 1 })
  keepAboveKeyboard(page as unknown as HTMLElement, screen as unknown as VisualViewport)
  const becomes = (height: number, scale = 1) => {
    Object.assign(screen, { height, scale }).dispatchEvent(new Event('resize'))
    return covered
  }
  expect([becomes(480), becomes(800), becomes(400, 2)]).toEqual(['320px', '0px', '0px'])
})
