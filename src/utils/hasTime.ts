import { pause } from './pause'

/** Of a browser that doesn't say when it has time, in ms. */
const PAUSE = 50
/** A page that never comes to rest gets its work done all the same. */
const LONGEST = 1000

/** Until the browser has nothing to draw, and nothing that the user waits for. */
export const hasTime = () =>
  'requestIdleCallback' in window
    ? new Promise<void>((resolve) => {
        requestIdleCallback(() => resolve(), { timeout: LONGEST })
      })
    : pause(PAUSE)
