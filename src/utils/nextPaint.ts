import { pause } from './pause'

const LONGEST = 150

/** Until the browser has drawn what stands on the page now. Nobody draws while the phone shows another application. */
export const nextPaint = () =>
  Promise.race([new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))), pause(LONGEST)])
