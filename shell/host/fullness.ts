import { isPhoneClearedError, isPhoneFullError } from '../services/fullPhone'
import { showToast } from './toast'

/**
 * In ms. No second message about the storage appears within this time: a form that saves drafts would show one at every
 * pause in typing.
 */
const SAID_FOR = 10_000

let saidAt = -Infinity

function say(text: string) {
  if (performance.now() - saidAt < SAID_FOR) return
  saidAt = performance.now()
  showToast(text)
}

/**
 * Tells the user if an error means that the phone is full or that the browser has cleared its data: pages often report
 * only that something failed.
 */
export function showStorageError(error: unknown) {
  if (isPhoneFullError(error)) say('手机存储空间不足，请清理空间后重试')
  else if (isPhoneClearedError(error))
    say('浏览器清除了手机上保存的数据，刚才的内容没有保存：请联网提交或截图留存，再重新打开应用')
}

/** Wraps a function that stores something: if the phone is full or was cleared, the user is told, too. */
export const withStorageErrorToast =
  <Args extends unknown[], Result>(store: (...args: Args) => Promise<Result>) =>
  (...args: Args) =>
    store(...args).catch((error: unknown) => {
      showStorageError(error)
      throw error
    })
