/** Whatever the phone could not store, it says in this one way that there was no room. */
export const isFull = (error: unknown): boolean => (error as Error | null)?.name === 'QuotaExceededError'
