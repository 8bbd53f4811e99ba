const NAME = 'QuotaExceededError'

/** Whatever could not be stored: there was no room for it. */
export const isFull = (error: unknown): boolean => (error as Error | null)?.name === NAME

/** The one error for it, in the user's words. */
export const fullPhone = (cause: unknown): Error =>
  Object.assign(new Error('手机存储空间不足', { cause }), { name: NAME })
