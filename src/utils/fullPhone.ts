const named = (error: unknown, name: string): boolean => (error as Error | null)?.name === name

/** Whether something couldn't be stored because the phone has no space left. */
export const isFull = (error: unknown): boolean => named(error, 'QuotaExceededError')

/**
 * Whether the browser has deleted the application's files while it was open: until the next start nothing can be
 * stored.
 */
export const isCleared = (error: unknown): boolean => named(error, 'ClearedError')
