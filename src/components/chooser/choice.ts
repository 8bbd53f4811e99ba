import { shallowRef, watch } from 'vue'
import type { ListOptions, RowId } from '@/components/list/list'

export interface ChoiceOptions<T> {
  /** The field that holds a record's unique id. */
  id: ListOptions<T, unknown>['id']
  /** The rows that the list shows now. Chosen records stay chosen when a search hides them. */
  rows: () => readonly T[]
  /** Records chosen earlier. They stay chosen until the user unticks them, even if the list doesn't show them. */
  earlierRecords?: readonly T[]
  /** Ids of further records chosen earlier. The result leaves out a record until the list has loaded it. */
  earlierIds?: readonly RowId[]
  /** The order of the result. "chosen": as ticked. "listed": records chosen earlier first, then as in the list. */
  order: 'chosen' | 'listed'
}

export interface Choice<T> {
  /** The number of chosen records, without those in `earlierIds` that the list hasn't loaded yet. */
  readonly count: number
  has(record: T): boolean
  toggle(record: T): void
  chosenRecords(): T[]
}

/** Keeps the records that the user ticks, while the list shows further pages and other search results. */
export function useTickedRecords<T extends object>(options: ChoiceOptions<T>): Choice<T> {
  const { id, rows, earlierRecords = [], earlierIds = [], order } = options
  const idOf = (record: T) => record[id] as RowId
  const first = new Set(earlierRecords.map(idOf))
  const byId = new Map(earlierRecords.map((record) => [idOf(record), record]))
  const chosen = shallowRef<ReadonlySet<RowId>>(new Set([...first, ...earlierIds]))

  const learn = (records: readonly T[]) => {
    for (const record of records) if (!first.has(idOf(record))) byId.set(idOf(record), record)
  }
  watch(rows, learn, { immediate: true, flush: 'sync' })

  function chosenRecords() {
    const ids = order === 'chosen' ? [...chosen.value] : [...byId.keys()].filter((each) => chosen.value.has(each))
    return ids.flatMap((each) => byId.get(each) ?? [])
  }

  return {
    get count() {
      // Reads `rows` so that the count is updated when the list loads records of which only the ids were known.
      rows()
      return chosenRecords().length
    },
    has: (record) => chosen.value.has(idOf(record)),
    toggle(record) {
      // Replaces an earlier record, which may have only a few fields, by the complete row.
      if (order === 'chosen') byId.set(idOf(record), record)
      else learn([record])
      const next = new Set(chosen.value)
      if (!next.delete(idOf(record))) next.add(idOf(record))
      chosen.value = next
    },
    chosenRecords,
  }
}
