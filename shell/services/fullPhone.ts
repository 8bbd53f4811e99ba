const NAME = 'QuotaExceededError'
const CLEARED = 'ClearedError'

/** How a browser's cache says it: in the last two ways when the disk is full before its own quota is. */
const NO_ROOM = [NAME, 'UnknownError', 'NotFoundError']
export const lacksRoom = ({ name }: Error): boolean => NO_ROOM.includes(name)

/** Whatever could not be stored: there was no room for it. */
export const isFull = (error: unknown): boolean => (error as Error | null)?.name === NAME

/** The one error for it, in the user's words. */
export const fullPhone = (cause: unknown): Error =>
  Object.assign(new Error('手机存储空间不足', { cause }), { name: NAME })

/** The browser has cleared what the phone had stored, and what is stored now would go with it. */
export const isCleared = (error: unknown): boolean => (error as Error | null)?.name === CLEARED

export const clearedPhone = (cause?: unknown): Error =>
  Object.assign(new Error('浏览器已清除手机上保存的数据', { cause }), { name: CLEARED })
