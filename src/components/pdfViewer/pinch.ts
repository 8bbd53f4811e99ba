import { nextTick, ref } from 'vue'

interface Limits {
  minScale: number
  maxScale: number
}

const distanceOf = ([one, other]: TouchList) => Math.hypot(one!.clientX - other!.clientX, one!.clientY - other!.clientY)

/**
 * Lets the user zoom the content of a scrolling element with two fingers. Returns the zoom factor and the touch
 * listeners for the element.
 */
export function usePinchZoom(scroller: () => HTMLElement, limits: () => Limits) {
  const zoom = ref(1)
  let distance = 0

  /** Zooms, and scrolls so that the content between the fingers stays there. */
  async function scaleTo(next: number, [one, other]: TouchList) {
    const element = scroller()
    const { left, top } = element.getBoundingClientRect()
    const x = (one!.clientX + other!.clientX) / 2 - left
    const y = (one!.clientY + other!.clientY) / 2 - top
    const ratio = next / zoom.value
    const place = { left: (element.scrollLeft + x) * ratio - x, top: (element.scrollTop + y) * ratio - y }
    zoom.value = next
    await nextTick()
    element.scrollTo(place)
  }

  function touchstart({ touches }: TouchEvent) {
    if (touches.length === 2) distance = distanceOf(touches)
  }

  function touchmove(event: TouchEvent) {
    const { touches } = event
    if (touches.length !== 2) return
    event.preventDefault()
    event.stopPropagation()
    const { minScale, maxScale } = limits()
    const now = distanceOf(touches)
    void scaleTo(Math.min(maxScale, Math.max(minScale, (zoom.value * now) / distance)), touches)
    distance = now
  }

  return { zoom, touches: { touchstart, touchmove } }
}
