export const SECOND_TAP = 400
/** In px: the same finger in the same place. */
const SAME_PLACE = 30

/**
 * Gloves touch twice where they mean once: answers whether a tap is only the second half of the one before. One in another
 * place means something of its own.
 */
export function watchTaps(): (tap: Pick<MouseEvent, 'clientX' | 'clientY'>) => boolean {
  let last = -Infinity
  let [left, top] = [0, 0]
  return ({ clientX, clientY }) => {
    const isSoon = performance.now() - last < SECOND_TAP
    const isNear = Math.hypot(clientX - left, clientY - top) < SAME_PLACE
    last = performance.now()
    ;[left, top] = [clientX, clientY]
    return isSoon && isNear
  }
}

/** For places where the first tap moves things: keeps the second from what has come under the finger. */
export function dropSecondTaps(): (event: MouseEvent) => void {
  const isSecond = watchTaps()
  return (event) => {
    if (isSecond(event)) event.stopPropagation()
  }
}
