import { isFull } from '../services/fullPhone'
import { showToast } from './toast'

/** ms. A form that keeps a draft while its user types would say it at each pause. */
const SAID_FOR = 10_000

let saidAt = -Infinity

/** Said by the phone itself: many a page knows no more than that something went wrong. */
export function tellFull() {
  if (performance.now() - saidAt < SAID_FOR) return
  saidAt = performance.now()
  showToast('手机存储空间不足，请清理空间后重试')
}

export const tellingFull = <Args extends unknown[], Result>(store: (...args: Args) => Promise<Result>) => (...args: Args) =>
  store(...args).catch((error: unknown) => {
    if (isFull(error)) tellFull()
    throw error
  })
