const named = (error: unknown, name: string): boolean => (error as Error | null)?.name === name

/** Whatever the phone could not store, it says in this one way that there was no room. */
export const isFull = (error: unknown): boolean => named(error, 'QuotaExceededError')

/** The browser has cleared the phone's files under the open application, and keeps nothing more until the next start. */
export const isCleared = (error: unknown): boolean => named(error, 'ClearedError')
