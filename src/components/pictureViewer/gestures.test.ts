import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { useGestures } from './gestures'

const { touches, click } = (() => {
  let listeners!: ReturnType<typeof useGestures>
  const none = () => undefined
  createApp({
    setup() {
      listeners = useGestures({ begin: none, drag: none, pinch: none, hold: none, end: none })
      return none
    },
  }).mount(document.createElement('div'))
  return listeners
})()

const at = (timeStamp: number, clientX: number, pointerId = 1) =>
  ({ timeStamp, clientX, clientY: 0, pointerId, button: 0, currentTarget: document.body }) as unknown as PointerEvent

/** Whether what lies over the picture hears of the click. */
function isHeard(timeStamp: number): boolean {
  const stopPropagation = vi.fn()
  click({ timeStamp, detail: 1, stopPropagation } as unknown as MouseEvent)
  return !stopPropagation.mock.calls.length
}

it('a drag clicks on nothing, and a button over the picture can be tapped after it', () => {
  touches.pointerdown(at(0, 10))
  touches.pointerup(at(40, 10))
  expect(isHeard(41)).toBe(true)
  touches.pointerdown(at(1000, 10))
  touches.pointermove(at(1100, 60))
  touches.pointerup(at(1200, 60))
  // The button keeps its own touch from the picture.
  expect([isHeard(1201), isHeard(2000)]).toEqual([false, true])
})
