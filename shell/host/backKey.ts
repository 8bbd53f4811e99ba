const EDGE = 28
const DISTANCE = 70

/**
 * Turns the browser's back button into the phone's back key. `guard` adds a history entry, so that the button doesn't
 * leave the application. Call `guard` when the user first taps: browsers skip entries that were added without a tap.
 */
export function interceptBackButton(pressBack: () => void) {
  // After a reload, the history still has the entry that `guard` added.
  let guarded = (history.state as { phone?: string } | null)?.phone === 'open'
  if (!guarded) history.replaceState({ phone: 'outside' }, '')
  addEventListener('popstate', (event) => {
    if ((event.state as { phone?: string } | null)?.phone !== 'outside' || !guarded) return
    history.forward()
    pressBack()
  })
  return {
    guard() {
      if (guarded) return
      guarded = true
      history.pushState({ phone: 'open' }, '')
    },
    /** Gives the button back to the browser: the next press leaves the application. */
    release() {
      if (!guarded) return
      guarded = false
      history.back()
    },
  }
}

/**
 * Whether the swipe belongs to an element of the page: a slider, a video, a drawing area, or something that is scrolled
 * sideways.
 */
const isTaken = (page: Window & typeof globalThis, path: EventTarget[]) =>
  path.some(
    (each) =>
      each instanceof page.HTMLElement &&
      (each.scrollLeft > 0 ||
        each.matches('[role=slider], video[controls]') ||
        page.getComputedStyle(each).touchAction === 'none'),
  )

/** Makes a swipe from the left edge act as the back key, which some phones don't have. */
export function watchBackSwipes(page: Window & typeof globalThis, pressBack: () => void) {
  let start: Touch | null = null
  page.addEventListener(
    'touchstart',
    (event) => {
      const touch = event.touches[0]!
      const isBegun = event.touches.length === 1 && touch.clientX <= EDGE && !isTaken(page, event.composedPath())
      start = isBegun ? touch : null
    },
    { passive: true, capture: true },
  )
  page.addEventListener(
    'touchend',
    ({ changedTouches }) => {
      if (!start) return
      const across = changedTouches[0]!.clientX - start.clientX
      const down = Math.abs(changedTouches[0]!.clientY - start.clientY)
      start = null
      if (across >= DISTANCE && down < across / 2) pressBack()
    },
    { passive: true, capture: true },
  )
}
