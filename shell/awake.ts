/** In ms. A timer that fires this much too late shows that the browser had paused the page. */
const LATE = 2_000

/**
 * Like `setTimeout`, but if the browser has paused the page, the whole time begins again: what the page waits for may
 * have arrived during the pause and is handled first. Returns a function that cancels the timer.
 */
export function setTimeoutWhileAwake(act: () => void, time: number): () => void {
  const due = performance.now() + time
  let stop = () => clearTimeout(timer)
  const timer = setTimeout(() => {
    if (performance.now() - due > LATE) stop = setTimeoutWhileAwake(act, time)
    else act()
  }, time)
  return () => stop()
}
