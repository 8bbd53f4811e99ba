export const SECOND_TAP = 400
/** In px: the same finger in the same place. */
const SAME_PLACE = 30

/** Gloves touch twice where they mean once: answers whether a tap is only the second half of the one before. */
export function watchTaps(): () => boolean {
  let last = -Infinity
  return () => {
    const isSecond = performance.now() - last < SECOND_TAP
    last = performance.now()
    return isSecond
  }
}

/** For places where the first tap moves things: keeps the second from what has come under the finger. */
export function dropSecondTaps(): (event: MouseEvent) => void {
  const isSoon = watchTaps()
  let [left, top] = [0, 0]
  return (event) => {
    const isNear = Math.hypot(event.clientX - left, event.clientY - top) < SAME_PLACE
    ;[left, top] = [event.clientX, event.clientY]
    if (isSoon() && isNear) event.stopPropagation()
  }
}
