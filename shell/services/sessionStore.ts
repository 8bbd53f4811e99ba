import type { KeyValueStore } from '../types'

/** A store in memory that all web views share. Its values are gone when the application ends. */
export function createSessionStore(): KeyValueStore {
  const values = new Map<string, string>()
  return {
    get: (key) => values.get(key) ?? null,
    set: (key, value) => void values.set(key, value),
    setAll(all) {
      for (const [key, value] of Object.entries(all)) {
        if (value === null) values.delete(key)
        else values.set(key, value)
      }
      return Promise.resolve()
    },
    remove: (key) => void values.delete(key),
    clear: () => values.clear(),
    keys: () => [...values.keys()],
  }
}
