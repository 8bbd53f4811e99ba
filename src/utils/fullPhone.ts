const named = (error: unknown, name: string): boolean => (error as Error | null)?.name === name

/** Whether something couldn't be stored because the phone has no space left. */
export const isStorageFullError = (error: unknown): boolean => named(error, 'QuotaExceededError')

/**
 * Whether the browser has deleted the application's files while it was open: until the next start nothing can be
 * stored.
 */
export const isStorageClearedError = (error: unknown): boolean => named(error, 'ClearedError')
