/** In ms: a page whose timer comes so late has been stopped meanwhile. */
const LATE = 2_000

/**
 * As `setTimeout`. But a phone stops the pages of a browser that its user has left, while what they wait for still comes: it
 * is heard before the time is over, which begins anew. Answers how to put an end to it.
 */
export function whenAwake(act: () => void, time: number): () => void {
  const due = performance.now() + time
  let stop = () => clearTimeout(timer)
  const timer = setTimeout(() => {
    if (performance.now() - due > LATE) stop = whenAwake(act, time)
    else act()
  }, time)
  return () => stop()
}
