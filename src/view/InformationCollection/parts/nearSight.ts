import { onBeforeUnmount, onMounted, type Ref, ref } from 'vue'

/** In px. Elements are drawn when they are this close to the visible part, so that fast scrolling shows no gaps. */
const MARGIN = 1000

/** The number of lines drawn in a frame. Drawing a long section at once would block the page. */
const STEP = 6

/**
 * The elements near the visible part that aren't drawn completely yet, each with the function that draws its next
 * lines.
 */
const growing = new Map<HTMLElement, () => void>()
let frame = 0

/**
 * Returns the element's place in the order of drawing, the smallest first: elements in the visible part from the top,
 * then those below and above.
 */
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
 * Draws an element gradually while it is near the visible part. `drawn` is the number of lines to draw: null while the
 * element is far away, `Infinity` for all. `height` reserves the element's place: the expected height, later the
 * measured one.
 */
export function useGradualDrawing(
  element: Readonly<Ref<HTMLElement | null>>,
  lines: () => number,
  expectedHeight: number,
) {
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
