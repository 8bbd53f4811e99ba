import type { KeyValueStore } from '../types'

/** What the web views of one run share; the browser's own storage serves, since the phone has the origin to itself. */
export function sessionStore(storage: Storage): KeyValueStore {
  return {
    get: (key) => storage.getItem(key),
    set: (key, value) => storage.setItem(key, value),
    setAll(values) {
      for (const [key, value] of Object.entries(values)) {
        if (value === null) storage.removeItem(key)
        else storage.setItem(key, value)
      }
      return Promise.resolve()
    },
    remove: (key) => storage.removeItem(key),
    clear: () => storage.clear(),
    keys: () => Object.keys(storage),
  }
}
