import { expect, it, vi } from 'vitest'
import { createApp, ref } from 'vue'
import { useDoodleTouches } from './drawing'
import { useDoodleState } from './states'

const context: object = new Proxy(
  {},
  { get: (_, name) => (name === 'canvas' ? canvas : () => ({ width: 100 })), set: () => true },
)
const canvas: HTMLCanvasElement = Object.assign(document.createElement('canvas'), {
  width: 400,
  height: 300,
  getContext: () => context as never,
  getBoundingClientRect: () => new DOMRect(0, 0, 400, 300),
  setPointerCapture: vi.fn(),
})

it.each([
  ['pointerup', 0],
  ['pointercancel', 1],
] as const)('a label is dragged out of the photo: after a %s %i labels are left', (ending, count) => {
  const states = useDoodleState()
  states.addLabel({ text: '裂缝', color: 'red', x: 200, y: 150 })
  const options = { canvas: ref(canvas), states, earlier: () => null, color: () => 'red', edit: vi.fn() }
  let touches!: ReturnType<typeof useDoodleTouches>['touches']
  const app = createApp({
    setup() {
      touches = useDoodleTouches(options).touches
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  const at = (clientX: number, clientY: number) => ({ pointerId: 1, button: 0, clientX, clientY }) as PointerEvent
  touches.pointerdown(at(200, 145))
  touches.pointermove(at(200, -40))
  touches[ending](at(0, 0))
  expect(states.doodle.value.labels).toHaveLength(count)
  app.unmount()
})
