import { pause } from './pause'

/** In ms, for browsers without `requestIdleCallback`. */
const PAUSE = 50
/** In ms. After this time the wait ends even if the browser is still busy. */
const MAX_WAIT = 1000

/** Waits until the browser is idle. */
export const waitForIdle = () =>
  'requestIdleCallback' in window
    ? new Promise<void>((resolve) => {
        requestIdleCallback(() => resolve(), { timeout: MAX_WAIT })
      })
    : pause(PAUSE)
