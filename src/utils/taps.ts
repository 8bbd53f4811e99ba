const SECOND_TAP = 400

/** Gloves touch twice where they mean once: answers whether a tap is only the second half of the one before. */
export function watchTaps(): () => boolean {
  let last = 0
  return () => {
    const isSecond = Date.now() - last < SECOND_TAP
    last = Date.now()
    return isSecond
  }
}
