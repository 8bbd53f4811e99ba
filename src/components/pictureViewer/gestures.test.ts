import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { usePictureGestures } from './gestures'

const { touches, click } = (() => {
  let listeners!: ReturnType<typeof usePictureGestures>
  const none = () => undefined
  createApp({
    setup() {
      listeners = usePictureGestures({ begin: none, drag: none, pinch: none, hold: none, end: none })
      return none
    },
  }).mount(document.createElement('div'))
  return listeners
})()

const at = (timeStamp: number, clientX: number, pointerId = 1) =>
  ({ timeStamp, clientX, clientY: 0, pointerId, button: 0, currentTarget: document.body }) as unknown as PointerEvent

/** Whether a click reaches the content that lies over the picture. */
function isHeard(timeStamp: number): boolean {
  const stopPropagation = vi.fn()
  click({ timeStamp, detail: 1, stopPropagation } as unknown as MouseEvent)
  return !stopPropagation.mock.calls.length
}

it('ignores the click at the end of a drag, and accepts later clicks', () => {
  touches.pointerdown(at(0, 10))
  touches.pointerup(at(40, 10))
  expect(isHeard(41)).toBe(true)
  touches.pointerdown(at(1000, 10))
  touches.pointermove(at(1100, 60))
  touches.pointerup(at(1200, 60))
  // The later click comes without a touch event: a button over the picture keeps its touches to itself.
  expect([isHeard(1201), isHeard(2000)]).toEqual([false, true])
})
