import { computed, nextTick, onBeforeUnmount, onMounted, type Ref, ref, shallowRef } from 'vue'

export const BLOCK = 5

/** Drawn beyond the part in sight, in px: ahead of a fast thumb, and for a screen reader's next row. */
const MARGIN = 1200

/**
 * Chooses which blocks of rows are drawn; `root` holds a spacer, these blocks and a second spacer. Heights are measured
 * when a block is drawn and taken from the first ones until then.
 */
export function useRowWindow(root: Readonly<Ref<HTMLElement | null>>, rowCount: () => number) {
  const range = shallowRef({ first: 0, end: 1 })
  const rowHeight = ref(88)
  const heights = shallowRef(new Map<number, number>())
  const blockCount = () => Math.ceil(rowCount() / BLOCK)
  const heightOf = (block: number) =>
    heights.value.get(block) ?? Math.min(BLOCK, rowCount() - block * BLOCK) * rowHeight.value
  const heightOfBlocks = (from: number, end: number) => {
    let sum = 0
    for (let block = from; block < end; block++) sum += heightOf(block)
    return sum
  }

  function measure() {
    const drawn = [...root.value!.children].slice(1, -1) as HTMLElement[]
    drawn.forEach((element, place) => heights.value.set(range.value.first + place, element.offsetHeight))
    const [first] = drawn
    if (first?.offsetHeight && heights.value.size === drawn.length) {
      rowHeight.value = first.offsetHeight / first.children.length
    }
  }

  function look() {
    if (!root.value?.offsetParent) return
    measure()
    let { top } = root.value.getBoundingClientRect()
    let first = 0
    while (first < blockCount() - 1 && top + heightOf(first) < -MARGIN) top += heightOf(first++)
    let end = first
    while (end < blockCount() && top < innerHeight + MARGIN) top += heightOf(end++)
    if (first !== range.value.first || end !== range.value.end) range.value = { first, end }
  }

  const observer = new ResizeObserver(() => requestAnimationFrame(look))
  onMounted(() => {
    observer.observe(root.value!)
    // Whatever scrolls around the rows is heard on its way down.
    document.addEventListener('scroll', look, { capture: true, passive: true })
  })
  onBeforeUnmount(() => {
    observer.disconnect()
    document.removeEventListener('scroll', look, { capture: true })
  })

  return {
    drawn: computed(() => {
      const end = Math.min(Math.max(range.value.end, 1), blockCount())
      const first = Math.min(range.value.first, Math.max(end - 1, 0))
      return Array.from({ length: end - first }, (_, place) => first + place)
    }),
    heightBefore: (block: number) => heightOfBlocks(0, block),
    heightAfter: (block: number) => heightOfBlocks(block + 1, blockCount()),
    look,
    async draw(block: number) {
      range.value = { first: block, end: Math.min(block + 2, blockCount()) }
      await nextTick()
    },
  }
}
