const NAME = 'QuotaExceededError'
const CLEARED = 'ClearedError'

/**
 * Names of the errors of a browser's cache that is full. The last two come when the disk is full before the browser's
 * quota.
 */
const NO_ROOM = [NAME, 'UnknownError', 'NotFoundError']
export const isCacheFullError = ({ name }: Error): boolean => NO_ROOM.includes(name)

/** Whether the error means that something couldn't be stored because the phone is full. */
export const isPhoneFullError = (error: unknown): boolean => (error as Error | null)?.name === NAME

/** The error to throw when the phone is full. Its message is written for the user. */
export const phoneFullError = (cause: unknown): Error =>
  Object.assign(new Error('手机存储空间不足', { cause }), { name: NAME })

/**
 * Whether the error means that the browser has cleared the phone's data. Until the next start, nothing more can be
 * stored.
 */
export const isPhoneClearedError = (error: unknown): boolean => (error as Error | null)?.name === CLEARED

export const phoneClearedError = (cause?: unknown): Error =>
  Object.assign(new Error('浏览器已清除手机上保存的数据', { cause }), { name: CLEARED })
