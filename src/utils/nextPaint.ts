import { pause } from './pause'

const LONGEST = 150

/** Waits until the browser has painted the page, at most 150 ms: a page in the background isn't painted. */
export const waitForPaint = () =>
  Promise.race([new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))), pause(LONGEST)])
