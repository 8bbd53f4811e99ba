import { onScopeDispose, shallowRef } from 'vue'

/** How long what was removed can be brought back, in ms. */
const REGRET = 8000

export interface Removal {
  /** How many entries can be brought back now. */
  readonly count: number
  remove(index: number): void
  /** Brings back the one that was removed last. */
  restore(): void
}

/**
 * Removes entries of a list in place. Gloves miss, or tap twice: what went by mistake can be brought back. `letGo` hears
 * of what no longer can.
 */
export function useRemoval<T>(entries: () => T[], letGo?: (entry: T) => void): Removal {
  const removed = shallowRef<readonly { entry: T; index: number }[]>([])
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  function keep(kept: typeof removed.value) {
    removed.value = kept
    clearTimeout(timer)
    timer = setTimeout(() => {
      for (const { entry } of kept) letGo?.(entry)
      removed.value = []
    }, REGRET)
  }

  return {
    get count() { return removed.value.length },
    remove(index) {
      const [entry] = entries().splice(index, 1)
      keep([{ entry: entry!, index }, ...removed.value])
    },
    restore() {
      const [last, ...others] = removed.value
      if (!last) return
      entries().splice(last.index, 0, last.entry)
      keep(others)
    },
  }
}
