/** In ms. Later taps are no second tap. */
const SOON = 600
/** In ms, for the back button: users go back several pages with quick taps. */
const SOON_ON_BACK = 300
/** In px. Taps farther apart are no double tap. */
const NEAR = 40

const isBackButton = ({ target }: MouseEvent) => Boolean((target as Element).closest?.('[aria-label="返回"]'))

/**
 * The time of a tap by this window's clock, even if a busy page handles the tap late. Each page has its own clock, so
 * the time is calculated from the tap's age. `timeOrigin` would be wrong after a change of the phone's date.
 */
const timeOf = ({ view, timeStamp }: MouseEvent) => performance.now() - ((view ?? window).performance.now() - timeStamp)

/** Counts only visible dialogs: closed ones may stay in the page. */
export const countOpenDialogs = (page?: Document | null) =>
  [...(page?.querySelectorAll('[role="dialog"]') ?? [])].filter((panel) => panel.getClientRects().length).length

/**
 * Ignores the second tap of a double tap if the first has opened or closed something: it would hit what has just
 * appeared. `scene` returns a text that names what is open. Returns a function that guards a page in this way.
 */
export function createSecondTapGuard(scene: () => string) {
  let first = { time: -Infinity, x: 0, y: 0, scene: '' }

  function drops(event: MouseEvent): boolean {
    const isBack = isBackButton(event)
    const isSecond =
      timeOf(event) - first.time < (isBack ? SOON_ON_BACK : SOON) &&
      first.scene !== scene() &&
      Math.hypot(event.screenX - first.x, event.screenY - first.y) < NEAR
    if (isSecond) {
      // Ignores a third tap, too.
      if (!isBack) first.time = timeOf(event)
      event.preventDefault()
      event.stopImmediatePropagation()
    }
    return isSecond
  }

  return (page: Window) => {
    // A press on a text field opens the keyboard before the click comes.
    page.addEventListener('mousedown', drops, { capture: true })
    // A map would zoom in on a double click.
    page.addEventListener('dblclick', drops, { capture: true })
    page.addEventListener(
      'click',
      (event) => {
        // Clicks that a key or a script makes have no position, and are never ignored.
        if (!event.detail || drops(event)) return
        first = { time: timeOf(event), x: event.screenX, y: event.screenY, scene: scene() }
      },
      { capture: true },
    )
  }
}
