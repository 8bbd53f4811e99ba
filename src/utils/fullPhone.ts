const named = (error: unknown, name: string): boolean => (error as Error | null)?.name === name

/** Whether something couldn't be stored because the phone has no space left. */
export const isStorageFullError = (error: unknown): boolean => named(error, 'QuotaExceededError')

/**
 * Whether something couldn't be stored because the browser has deleted the application's files. Nothing can be stored
 * until the next start.
 */
export const isStorageClearedError = (error: unknown): boolean => named(error, 'ClearedError')
