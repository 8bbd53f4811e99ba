/**
 * Some browsers draw the keyboard over the page in place of making room for it. The screen of the phone ends above it
 * everywhere, so that the button at the foot of a form stays in reach.
 */
export function keepAboveKeyboard(page: HTMLElement, screen: VisualViewport) {
  screen.addEventListener('resize', () => {
    // A screen that somebody has zoomed into is as small, without a keyboard.
    const covered = screen.scale === 1 ? Math.max(0, page.clientHeight - screen.height) : 0
    page.style.setProperty('--keyboard', `${covered}px`)
    // The browser has moved the page up to show the field, which now has a place of its own.
    if (covered) page.ownerDocument.defaultView!.scrollTo(0, 0)
  })
}
