import { computed, nextTick, onBeforeUnmount, onMounted, type Ref, ref, shallowRef } from 'vue'
import { waitForPaint } from '@/utils/nextPaint'

/**
 * In px. Rows are drawn this far beyond the visible part, for fast scrolling and so that a screen reader finds the next
 * row.
 */
const MARGIN = 1200

interface Range {
  first: number
  /** The index after the last block. */
  end: number
}

/**
 * Chooses which blocks of rows are drawn. `root` contains a spacer, the drawn blocks and a second spacer. A block's
 * height is estimated until it is drawn and measured.
 */
export function useRowWindow(root: Readonly<Ref<HTMLElement | null>>, rowCount: () => number, blockSize: number) {
  const range = shallowRef<Range>({ first: 0, end: 1 })
  const rowHeight = ref(88)
  const heights = shallowRef(new Map<number, number>())
  const blockCount = () => Math.ceil(rowCount() / blockSize)
  const heightOf = (block: number) =>
    heights.value.get(block) ?? Math.min(blockSize, rowCount() - block * blockSize) * rowHeight.value
  const heightOfBlocks = (from: number, end: number) => {
    let sum = 0
    for (let block = from; block < end; block++) sum += heightOf(block)
    return sum
  }

  const drawnElements = () => [...root.value!.children].slice(1, -1) as HTMLElement[]

  function measure() {
    const drawn = drawnElements()
    drawn.forEach((element, place) => heights.value.set(range.value.first + place, element.offsetHeight))
    const [first] = drawn
    if (first?.offsetHeight && heights.value.size === drawn.length) {
      rowHeight.value = first.offsetHeight / first.children.length
    }
  }

  /** The blocks that are visible or at most `margin` px away. */
  function blocksWithin(margin: number): Range {
    let { top } = root.value!.getBoundingClientRect()
    let first = 0
    while (first < blockCount() - 1 && top + heightOf(first) < -margin) top += heightOf(first++)
    let end = first
    while (end < blockCount() && top < innerHeight + margin) top += heightOf(end++)
    return { first, end }
  }

  function show(next: Range) {
    const { first, end } = range.value
    if (first === next.first && end === next.end) return false
    const active = document.activeElement as HTMLElement | null
    const place = drawnElements().findIndex((element) => element.contains(active)) + first
    // Takes the focus from a field whose row is about to be removed, so that the field reports its text.
    if (place >= first && (place < next.first || place >= next.end)) active?.blur()
    range.value = next
    return true
  }

  /**
   * Draws one more block per frame, visible ones first, since a block may take a whole frame. After a jump, all visible
   * blocks are drawn at once.
   */
  function look() {
    if (!root.value?.offsetParent) return
    measure()
    const [near, seen] = [blocksWithin(MARGIN), blocksWithin(0)]
    let first = Math.max(near.first, range.value.first)
    let end = Math.min(near.end, range.value.end)
    if (first > seen.end || end < seen.first) ({ first, end } = seen)
    else if (first > seen.first) first--
    else if (end < near.end) end++
    else if (first > near.first) first--
    if (show({ first, end })) lookSoon()
  }

  let isDue = false
  function lookSoon() {
    if (isDue) return
    isDue = true
    requestAnimationFrame(() => {
      isDue = false
      look()
    })
  }

  const observer = new ResizeObserver(lookSoon)
  onMounted(() => {
    observer.observe(root.value!)
    // `capture` also catches scroll events of the elements around the rows, which don't bubble.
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
    /**
     * Call it when the rows are replaced during typing. At first it draws a single block, so that the typed letter
     * appears at once.
     */
    restart() {
      show({ first: 0, end: 1 })
      void waitForPaint().then(lookSoon)
    },
    async draw(block: number) {
      show({ first: block, end: Math.min(block + 2, blockCount()) })
      await nextTick()
    },
  }
}
