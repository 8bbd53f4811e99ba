import { shallowRef, watch } from 'vue'
import type { List, RowId } from './list'

export interface Selection<T> {
  /** The ticked rows, in the order of the list. */
  readonly rows: readonly Readonly<T>[]
  /** The same, in the order in which they were ticked. */
  readonly inTurn: readonly Readonly<T>[]
  readonly all: boolean
  has(row: Readonly<T>): boolean
  toggle(row: Readonly<T>): void
  /** Ticks all, or none when all are ticked. */
  toggleAll(): void
}

/** Ticks on the rows of a list. They outlast further pages, and end when the list begins anew. */
export function useSelection<T extends object>(list: List<T>): Selection<T> {
  const ticked = shallowRef<ReadonlySet<RowId>>(new Set())
  const has = (row: Readonly<T>) => ticked.value.has(list.idOf(row))
  const all = () => list.rows.length > 0 && list.rows.every(has)
  watch(() => list.round, () => { ticked.value = new Set() })

  return {
    get rows() { return list.rows.filter(has) },
    get inTurn() {
      const rows = new Map(list.rows.map((row) => [list.idOf(row), row]))
      return [...ticked.value].flatMap((id) => rows.get(id) ?? [])
    },
    get all() { return all() },
    has,
    toggle(row) {
      const next = new Set(ticked.value)
      if (!next.delete(list.idOf(row))) next.add(list.idOf(row))
      ticked.value = next
    },
    toggleAll() { ticked.value = new Set(all() ? [] : list.rows.map(list.idOf)) },
  }
}
