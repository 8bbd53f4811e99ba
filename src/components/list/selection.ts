import { ref, shallowRef, watch } from 'vue'
import type { List, RowId } from './list'

export interface ListSelection<T> {
  /** The ticked rows, in the order of the list. */
  readonly rows: readonly Readonly<T>[]
  /** The ticked rows, in the order in which the user ticked them. */
  readonly rowsInTickedOrder: readonly Readonly<T>[]
  readonly all: boolean
  allows(row: Readonly<T>): boolean
  has(row: Readonly<T>): boolean
  toggle(row: Readonly<T>): void
  /** Ticks all loaded rows that `allows` accepts. If `all` is true, removes all ticks instead. */
  toggleAll(): void
  clear(): void
}

export interface ListSelectionOptions<T> {
  /** Whether the user can tick the row; other rows have no checkbox. */
  allows?: (row: Readonly<T>) => boolean
  /** Rows that are still in the list after a reload keep their ticks. */
  keepsTicks?: boolean
  /** The "select all" box keeps its state when the user ticks or unticks single rows. */
  independentAll?: boolean
}

/** The ticked rows of a list. Ticks stay when further pages are loaded. After a refresh they are removed by default. */
export function useSelection<T extends object>(list: List<T>, options: ListSelectionOptions<T> = {}): ListSelection<T> {
  const { allows = () => true, keepsTicks = false, independentAll = false } = options
  const ticked = shallowRef<ReadonlySet<RowId>>(new Set())
  const tapped = ref(false)
  const allowed = () => list.rows.filter(allows)
  const has = (row: Readonly<T>) => ticked.value.has(list.idOf(row)) && allows(row)
  const isComplete = (rows: readonly Readonly<T>[]) => rows.length > 0 && rows.every(has)
  const all = () => (independentAll ? tapped.value : isComplete(allowed()))

  function tick(rows: readonly Readonly<T>[], isAll = false) {
    ticked.value = new Set(rows.map(list.idOf))
    tapped.value = isAll
  }

  function inTurn() {
    const rows = new Map(allowed().map((row) => [list.idOf(row), row]))
    return [...ticked.value].flatMap((id) => rows.get(id) ?? [])
  }

  watch(
    () => list.reloadCount,
    () => {
      if (keepsTicks) tick(inTurn(), tapped.value)
      else tick([])
    },
  )

  return {
    get rows() {
      return list.rows.filter(has)
    },
    get rowsInTickedOrder() {
      return inTurn()
    },
    get all() {
      return all()
    },
    allows,
    has,
    toggle(row) {
      const next = new Set(ticked.value)
      if (!next.delete(list.idOf(row))) next.add(list.idOf(row))
      ticked.value = next
    },
    toggleAll() {
      tick(all() ? [] : allowed(), !all())
    },
    clear: () => tick([]),
  }
}
