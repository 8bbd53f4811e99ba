/** A hasty finger taps again this soon, in ms, and this near, in px. */
const SOON = 300
const NEAR = 40

/**
 * When the finger came down, however late a busy page hears of it. Each page counts from its own beginning, and tells when
 * that was by the phone's date, which may have been set since: how long ago a tap was is the same for all.
 */
const timeOf = ({ view, timeStamp }: MouseEvent) => performance.now() - ((view ?? window).performance.now() - timeStamp)

/** How many panels a page has laid over itself. */
export const panelsOf = (page?: Document | null) =>
  [...(page?.querySelectorAll('[role="dialog"]') ?? [])].filter((panel) => panel.getClientRects().length).length

/**
 * Drops the second of two taps once the first has opened or closed something: it would open that again, or fall on what
 * has just come there. So it is with a third one that follows as fast. `scene` answers what is open. Answers a function
 * that guards one more page.
 */
export function dropSecondTaps(scene: () => string) {
  let first = { time: -Infinity, x: 0, y: 0, scene: '' }

  function drops(event: MouseEvent): boolean {
    const isSecond =
      timeOf(event) - first.time < SOON &&
      first.scene !== scene() &&
      Math.hypot(event.screenX - first.x, event.screenY - first.y) < NEAR
    if (isSecond) {
      first.time = timeOf(event)
      event.preventDefault()
      event.stopImmediatePropagation()
    }
    return isSecond
  }

  return (page: Window) => {
    // Pressing alone would already bring up the keyboard.
    page.addEventListener('mousedown', drops, { capture: true })
    // A map would zoom in.
    page.addEventListener('dblclick', drops, { capture: true })
    page.addEventListener(
      'click',
      (event) => {
        // Keys and scripts click without a place.
        if (!event.detail || drops(event)) return
        first = { time: timeOf(event), x: event.screenX, y: event.screenY, scene: scene() }
      },
      { capture: true },
    )
  }
}
