import { pause } from './pause'

/** In ms. */
const MAX_WAIT = 150

/** Waits until the browser has painted the page, or `MAX_WAIT` is over: a page in the background isn't painted. */
export const waitForPaint = () =>
  Promise.race([new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))), pause(MAX_WAIT)])
