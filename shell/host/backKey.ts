const EDGE = 28
const DISTANCE = 70

/**
 * The browser's back button moves from the entry that stands for the open application to the one before it; the
 * phone takes the press and returns. A browser skips entries that no touch has led to, so the first touch makes it.
 */
export function ownBackButton(pressBack: () => void) {
  let guarded = false
  history.replaceState({ phone: 'outside' }, '')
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
    /** The next press leaves the application. */
    release() {
      if (!guarded) return
      guarded = false
      history.back()
    },
  }
}

/** The finger draws, moves a picture or a knob, winds a film, or pulls back what it has pushed aside: a table, a document. */
const isTaken = (page: Window & typeof globalThis, path: EventTarget[]) =>
  path.some(
    (each) =>
      each instanceof page.HTMLElement &&
      (each.scrollLeft > 0 ||
        each.matches('[role=slider], video[controls]') ||
        page.getComputedStyle(each).touchAction === 'none'),
  )

/** A swipe from the left edge to the right is the back key of phones without one. */
export function watchSwipes(page: Window & typeof globalThis, pressBack: () => void) {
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
