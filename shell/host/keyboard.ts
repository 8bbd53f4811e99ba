/**
 * Ends the phone's screen above the keyboard, so that the button at the foot of a form stays in reach. Some browsers
 * draw the keyboard over the page instead of making room for it.
 */
export function keepAboveKeyboard(page: HTMLElement, screen: VisualViewport) {
  screen.addEventListener('resize', () => {
    // Zooming in makes the visible part smaller, too, but without a keyboard.
    const covered = screen.scale === 1 ? Math.max(0, page.clientHeight - screen.height) : 0
    page.style.setProperty('--keyboard', `${covered}px`)
    // Undoes the scrolling by which the browser showed the text field: the field is above the keyboard now.
    if (covered) page.ownerDocument.defaultView!.scrollTo(0, 0)
  })
}
