/** In ms. Kept short, as quick people tap tabs and trees several times in the same place. */
const MAX_SECOND_TAP_DELAY = 400
/** In ms, for buttons that remove something: a late second tap would remove the next photo, too. */
const MAX_SECOND_REMOVAL_DELAY = 600
/** In px: two taps within this distance count as taps in the same place. */
const SAME_PLACE = 30

/**
 * Returns a function that tells whether a tap only repeats the one before, as happens with gloves: soon after it, and
 * in the same place.
 */
export function createSecondTapCheck(
  maxDelay = MAX_SECOND_REMOVAL_DELAY,
): (tap: Pick<MouseEvent, 'clientX' | 'clientY'>) => boolean {
  let last = -Infinity
  let [left, top] = [0, 0]
  return ({ clientX, clientY }) => {
    const isSoon = performance.now() - last < maxDelay
    const isNear = Math.hypot(clientX - left, clientY - top) < SAME_PLACE
    last = performance.now()
    ;[left, top] = [clientX, clientY]
    return isSoon && isNear
  }
}

/**
 * Returns a click handler that stops accidental second taps: the first tap may have moved another button under the
 * finger.
 */
export function createSecondTapStopper(): (event: MouseEvent) => void {
  const isSecond = createSecondTapCheck(MAX_SECOND_TAP_DELAY)
  return (event) => {
    if (isSecond(event)) event.stopPropagation()
  }
}
