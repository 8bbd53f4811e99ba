import { type KeyValueStore, shell } from '@shell'

function access(store: KeyValueStore) {
  function read<T>(key: string): T | null
  function read(key: string, value: unknown): void
  function read(key: string, ...value: [unknown?]) {
    if (value.length) return store.set(key, JSON.stringify(value[0] ?? null))
    const text = store.get(key)
    try {
      return text === null ? null : (JSON.parse(text) as unknown)
    } catch {
      // A damaged value counts as missing, but stays stored, so that the fault can be examined.
      return null
    }
  }
  return read
}

const remover = (store: KeyValueStore) => (key?: string) => (key === undefined ? store.clear() : store.remove(key))

/** `storage(key)` reads a value, `storage(key, value)` writes it. */
export const storage = access(shell.storage)
export const session = access(shell.session)
export const removeStorage = remover(shell.storage)
export const removeSession = remover(shell.session)
