import { onBeforeUnmount, onMounted, type Ref, shallowRef, watch } from 'vue'

/** A row of one line, in px. */
const ROW = 45
/** What is made ready above and below the part in sight, and how much of that must be left before more is made. */
const MARGIN = 400
const RESERVE = 300

export interface RowWindow {
  first: number
  /** The row after the last one. */
  end: number
  /** Heights of what is left out. */
  above: number
  below: number
}

/** The rows that lie, at least in part, between two distances from the top of the first row. */
export function windowOf(heights: readonly number[], top: number, bottom: number): RowWindow {
  const part = { first: 0, end: 0, above: 0, below: 0 }
  let position = 0
  heights.forEach((height, index) => {
    if (position + height <= top) {
      part.first = index + 1
      part.above += height
    } else if (position >= bottom) part.below += height
    else part.end = index + 1
    position += height
  })
  return { ...part, end: Math.max(part.first, part.end) }
}

/** Keeps only the rows near the part in sight in the page; thousands of cells would take seconds to lay out. */
export function useRowWindow<Row extends object>(
  scroller: Readonly<Ref<HTMLElement | null>>, body: Readonly<Ref<HTMLElement | null>>, rows: () => readonly Row[],
) {
  const heights = new WeakMap<Row, number>()
  const part = shallowRef<RowWindow>({ first: 0, end: 0, above: 0, below: 0 })

  function measure(list: HTMLElement) {
    for (const element of list.querySelectorAll<HTMLElement>('[aria-rowindex]')) {
      const row = rows()[Number(element.ariaRowIndex) - 2]
      if (row) heights.set(row, element.offsetHeight)
    }
  }

  /** The part of the list in sight, as distances from its top. */
  function sight(box: HTMLElement, list: HTMLElement) {
    const top = box.getBoundingClientRect().top - list.getBoundingClientRect().top
    return { top, bottom: top + box.clientHeight }
  }

  function renew() {
    const [box, list] = [scroller.value, body.value]
    if (!box || !list) return
    measure(list)
    const { top, bottom } = sight(box, list)
    part.value = windowOf(rows().map((row) => heights.get(row) ?? ROW), top - MARGIN, bottom + MARGIN)
  }

  function follow() {
    const [box, list] = [scroller.value, body.value]
    if (!box || !list) return
    const { top, bottom } = sight(box, list)
    const { first, end, above, below } = part.value
    const ready = (!first || top - above > RESERVE) &&
      (end === rows().length || list.offsetHeight - below - bottom > RESERVE)
    if (!ready) renew()
  }

  const sizes = new ResizeObserver(follow)
  onMounted(() => { if (scroller.value) sizes.observe(scroller.value) })
  onBeforeUnmount(() => sizes.disconnect())
  watch([rows, () => rows().length, body], renew, { flush: 'post', immediate: true })
  return { part, follow }
}
