const NAME = 'QuotaExceededError'
const CLEARED = 'ClearedError'

/** Whatever could not be stored: there was no room for it. */
export const isFull = (error: unknown): boolean => (error as Error | null)?.name === NAME

/** The one error for it, in the user's words. */
export const fullPhone = (cause: unknown): Error =>
  Object.assign(new Error('手机存储空间不足', { cause }), { name: NAME })

/** The browser has cleared what the phone had stored, and what is stored now would go with it. */
export const isCleared = (error: unknown): boolean => (error as Error | null)?.name === CLEARED

export const clearedPhone = (cause?: unknown): Error =>
  Object.assign(new Error('浏览器已清除手机上保存的数据', { cause }), { name: CLEARED })
