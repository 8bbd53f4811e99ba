import { isCleared, isFull } from '../services/fullPhone'
import { showToast } from './toast'

/** ms. A form that keeps a draft while its user types would say it at each pause. */
const SAID_FOR = 10_000

let saidAt = -Infinity

function say(text: string) {
  if (performance.now() - saidAt < SAID_FOR) return
  saidAt = performance.now()
  showToast(text)
}

/** Said by the phone itself: many a page knows no more than that something went wrong. */
export function tellUnstored(error: unknown) {
  if (isFull(error)) say('手机存储空间不足，请清理空间后重试')
  else if (isCleared(error))
    say('浏览器清除了手机上保存的数据，刚才的内容没有保存：请联网提交或截图留存，再重新打开应用')
}

export const tellingUnstored =
  <Args extends unknown[], Result>(store: (...args: Args) => Promise<Result>) =>
  (...args: Args) =>
    store(...args).catch((error: unknown) => {
      tellUnstored(error)
      throw error
    })
