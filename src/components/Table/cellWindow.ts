import { computed, onBeforeUnmount, onMounted, type Ref, shallowRef, watch } from 'vue'

/** In px: rows are drawn this far above and below the visible part, so that fast scrolling shows no gaps. */
const MARGIN = 1000

/** The height in px of a row with one line. */
const ROW = 45

/** Neighbouring blocks of rows, or neighbouring columns, by their indexes. */
export interface IndexRange {
  first: number
  /** The index after the last item. */
  end: number
}

/** Returns the items that are at least partly between `from` and `to`, both measured from the first item's start. */
export function indexRangeBetween(
  from: number,
  to: number,
  count: number,
  sizeOf: (place: number) => number,
): IndexRange {
  let [first, position] = [0, 0]
  while (first < count - 1 && position + sizeOf(first) <= from) position += sizeOf(first++)
  let end = first
  while (end < count && position < to) position += sizeOf(end++)
  return { first, end }
}

/**
 * Extends a drawn range by up to `step` items: first the visible items, then the items after and before them.
 * Items outside `target` are dropped.
 */
export function extendDrawnRange(range: IndexRange, sight: IndexRange, target: IndexRange, step = 1): IndexRange {
  const first = Math.max(range.first, target.first)
  const end = Math.min(range.end, target.end)
  if (first >= sight.end || end <= sight.first) {
    return { first: sight.first, end: Math.min(sight.first + step, sight.end) }
  }
  if (end < sight.end || (first <= sight.first && end < target.end)) {
    return { first, end: Math.min(end + step, target.end) }
  }
  return { first: Math.max(first - step, target.first), end }
}

const isSame = (a: IndexRange, b: IndexRange) => a.first === b.first && a.end === b.end

/** Sets the range, and returns whether it has changed. */
function change(range: Ref<IndexRange>, next: IndexRange) {
  const isNew = !isSame(range.value, next)
  if (isNew) range.value = next
  return isNew
}

/** The heights of the blocks in px, as last drawn. Until a block is drawn, its rows count as having one line. */
function blockHeights(blocks: () => readonly (readonly unknown[])[]) {
  const heights: number[] = []
  const of = (block: number) => heights[block] ?? blocks()[block]!.length * ROW
  return {
    of,
    between(first: number, end: number) {
      let sum = 0
      for (let block = first; block < end; block++) sum += of(block)
      return sum
    },
    measure: (bodies: HTMLElement[], first: number) =>
      bodies.forEach((body, place) => {
        heights[first + place] = body.offsetHeight
      }),
  }
}

/**
 * Chooses the blocks of rows to draw, a few more in each frame: hundreds of cells at once would block the page. New
 * blocks get only the visible columns; the others follow once there are enough blocks.
 * The bodies of `table` are a spacer, the drawn blocks and a second spacer. `widths` begins with the total width of the
 * pinned columns; the width of each other column follows.
 */
export function useDrawnRowBlocks(
  scroller: Readonly<Ref<HTMLElement | null>>,
  table: Readonly<Ref<HTMLTableElement | null>>,
  blocks: () => readonly (readonly unknown[])[],
  widths: () => readonly number[],
) {
  const drawn = shallowRef<IndexRange>({ first: 0, end: 1 })
  const complete = shallowRef<IndexRange>({ first: 0, end: 0 })
  const columnsInSight = shallowRef<IndexRange>({ first: 0, end: 0 })
  const allColumns = computed<IndexRange>(() => ({ first: 0, end: widths().length - 1 }))
  const heights = blockHeights(blocks)

  function around(margin: number): IndexRange {
    const [box, list] = [scroller.value, table.value?.tBodies[0]]
    if (!box || !list) return { first: 0, end: 1 }
    const top = box.getBoundingClientRect().top - list.getBoundingClientRect().top
    return indexRangeBetween(top - margin, top + box.clientHeight + margin, blocks().length, heights.of)
  }

  function lookAtColumns({ scrollLeft, clientWidth }: HTMLElement) {
    const [name = 0, ...others] = widths()
    change(
      columnsInSight,
      indexRangeBetween(scrollLeft, scrollLeft + clientWidth - name, others.length, (column) => others[column]!),
    )
    return columnsInSight.value
  }

  function look() {
    const [box, bodies] = [scroller.value, [...(table.value?.tBodies ?? [])]]
    if (!box?.clientHeight || !bodies.length) return
    heights.measure(bodies.slice(1, -1), drawn.value.first)
    const { first, end } = lookAtColumns(box)
    const step = Math.floor(widths().length / (1 + end - first))
    const sight = around(0)
    const next = extendDrawnRange(drawn.value, sight, around(MARGIN), step)
    if (!change(drawn, next)) change(complete, extendDrawnRange(complete.value, sight, next))
  }

  let frame = 0
  function follow() {
    frame ||= requestAnimationFrame(() => {
      frame = 0
      look()
    })
  }

  const sizes = new ResizeObserver(follow)
  onMounted(() => [scroller.value!, table.value!].forEach((element) => sizes.observe(element)))
  onBeforeUnmount(() => {
    sizes.disconnect()
    cancelAnimationFrame(frame)
  })
  watch([drawn, complete], follow)
  // When the rows change, draws the visible blocks first.
  watch(blocks, () => {
    drawn.value = around(0)
    complete.value = { first: 0, end: 0 }
  })

  return {
    drawn: computed(() => {
      const { first, end } = drawn.value
      return Array.from({ length: Math.max(Math.min(end, blocks().length) - first, 0) }, (_, place) => first + place)
    }),
    /** The range of unpinned columns that a block shows. */
    columnsOf(block: number) {
      const isComplete = block >= complete.value.first && block < complete.value.end
      return isComplete || isSame(columnsInSight.value, allColumns.value) ? allColumns.value : columnsInSight.value
    },
    above: computed(() => heights.between(0, Math.min(drawn.value.first, blocks().length))),
    below: computed(() => heights.between(drawn.value.end, blocks().length)),
    follow,
  }
}
