import { shallowRef, watch } from 'vue'
import type { ListOptions, RowId } from '@/components/list/list'

export interface ChoiceOptions<T> {
  /** The field that tells one record from another. */
  id: ListOptions<T, unknown>['id']
  /** The rows on offer at present. One that was on offer before a search stays chosen. */
  rows: () => readonly T[]
  /** What was chosen before: it stays in the answer, on offer or not, until it is ticked off. */
  earlier?: readonly T[]
  /** Chosen before, too, but known by their ids alone: they count once they are on offer. */
  earlierIds?: readonly RowId[]
  /** "chosen": the answer has the order of the taps. "listed": that of the list, after what was chosen before. */
  order: 'chosen' | 'listed'
}

export interface Choice<T> {
  /** How many the answer holds. */
  readonly count: number
  has(record: T): boolean
  toggle(record: T): void
  answer(): T[]
}

/** Several records that the user ticks in a list which goes on, and changes with each search. */
export function useChoice<T extends object>(options: ChoiceOptions<T>): Choice<T> {
  const { id, rows, earlier = [], earlierIds = [], order } = options
  const idOf = (record: T) => record[id] as RowId
  const first = new Set(earlier.map(idOf))
  const known = new Map(earlier.map((record) => [idOf(record), record]))
  const chosen = shallowRef<ReadonlySet<RowId>>(new Set([...first, ...earlierIds]))

  const learn = (records: readonly T[]) => {
    for (const record of records) if (!first.has(idOf(record))) known.set(idOf(record), record)
  }
  watch(rows, learn, { immediate: true, flush: 'sync' })

  function answer() {
    const ids = order === 'chosen' ? [...chosen.value] : [...known.keys()].filter((each) => chosen.value.has(each))
    return ids.flatMap((each) => known.get(each) ?? [])
  }

  return {
    get count() {
      // Rows that come may be known by their ids already.
      rows()
      return answer().length
    },
    has: (record) => chosen.value.has(idOf(record)),
    toggle(record) {
      // Who was known by little is answered whole once ticked again.
      if (order === 'chosen') known.set(idOf(record), record)
      else learn([record])
      const next = new Set(chosen.value)
      if (!next.delete(idOf(record))) next.add(idOf(record))
      chosen.value = next
    },
    answer,
  }
}
