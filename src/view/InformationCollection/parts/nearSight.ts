import { onBeforeUnmount, onMounted, type Ref, ref } from 'vue'

/** Ahead of a fast thumb, in px. */
const MARGIN = 1000

/** How many lines a frame draws: all of a long section at once would hold the page. */
const STEP = 6

/** Sections of which lines are missing; the one that came first goes on in the next frame. */
const growing = new Set<() => void>()
let frame = 0

function follow() {
  frame ||= requestAnimationFrame(() => {
    frame = 0
    const [grow] = growing
    grow?.()
    if (growing.size) follow()
  })
}

/**
 * Draws an element with so many lines while it is in sight, or soon will be. `drawn` tells how many stand there, null
 * while it is far; `height` is what the element had when it last was whole.
 */
export function useNearSight(element: Readonly<Ref<HTMLElement | null>>, lines: number, expectedHeight: number) {
  const drawn = ref<number | null>(null)
  const height = ref(expectedHeight)

  function grow() {
    drawn.value = drawn.value === null ? 0 : drawn.value + STEP
    if (drawn.value >= lines) growing.delete(grow)
  }

  const observer = new IntersectionObserver((entries) => {
    const { isIntersecting } = entries.at(-1)!
    if (isIntersecting === (drawn.value !== null || growing.has(grow))) return
    if (isIntersecting) growing.add(grow)
    else {
      if (!growing.delete(grow)) height.value = element.value!.offsetHeight
      drawn.value = null
    }
    follow()
  }, { root: document, rootMargin: `${MARGIN}px 0px` })
  onMounted(() => observer.observe(element.value!))
  onBeforeUnmount(() => {
    observer.disconnect()
    growing.delete(grow)
  })
  return { drawn, height }
}
