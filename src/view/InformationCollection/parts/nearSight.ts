import { onBeforeUnmount, onMounted, type Ref, ref } from 'vue'

/** Ahead of a fast thumb, in px. */
const MARGIN = 1000

/** How many lines a frame draws: all of a long section at once would hold the page. */
const STEP = 6

/** Elements of which lines are missing, each with what draws some more. */
const growing = new Map<HTMLElement, () => void>()
let frame = 0

/** The smaller, the sooner the user comes to it: first what is in sight, from the top, then what lies below and above. */
function turnOf(element: HTMLElement): number {
  const { top, bottom } = element.getBoundingClientRect()
  return bottom < 0 ? innerHeight - bottom : top
}

function follow() {
  frame ||= requestAnimationFrame(() => {
    frame = 0
    const [next] = [...growing.keys()].sort((one, other) => turnOf(one) - turnOf(other))
    if (!next) return
    growing.get(next)!()
    follow()
  })
}

/**
 * Draws an element with so many lines while it is in sight, or soon will be. `drawn` tells how many may stand there: null
 * while it is far, `Infinity` once it is whole; `height` is what it had when it last was.
 */
export function useNearSight(element: Readonly<Ref<HTMLElement | null>>, lines: () => number, expectedHeight: number) {
  const drawn = ref<number | null>(null)
  const height = ref(expectedHeight)
  const isWhole = () => drawn.value === Infinity

  function grow() {
    const next = drawn.value === null ? 0 : drawn.value + STEP
    drawn.value = next < lines() ? next : Infinity
    if (isWhole()) growing.delete(element.value!)
  }

  function leave(box: HTMLElement) {
    growing.delete(box)
    if (isWhole()) height.value = box.offsetHeight
    drawn.value = null
  }

  const observer = new IntersectionObserver(
    (entries) => {
      const box = element.value!
      if (!entries.at(-1)!.isIntersecting) return leave(box)
      if (!isWhole()) growing.set(box, grow)
      follow()
    },
    { root: document, rootMargin: `${MARGIN}px 0px` },
  )
  onMounted(() => observer.observe(element.value!))
  onBeforeUnmount(() => {
    observer.disconnect()
    growing.delete(element.value!)
  })
  return { drawn, height }
}
