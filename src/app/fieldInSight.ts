/** In px, between the focused field and the bar at the foot of the page. */
const GAP = 12

/** Keeps the browser from scrolling the focused field under the title bar or under the bar at the foot of the page. */
function keepClearOfBars({ target }: FocusEvent) {
  const foot = document.querySelector<HTMLElement>('.foot-bar')
  // No padding for a field inside the bar: the page would scroll with every letter.
  const covered = !foot || foot.contains(target as Node) ? 0 : foot.offsetHeight + GAP
  document.documentElement.style.scrollPaddingBottom = `${covered}px`
  document.documentElement.style.scrollPaddingTop = document.body.style.paddingTop
}

/** Keeps the focused field visible between title bar and foot bar, also when the keyboard opens. */
export function keepFocusedFieldVisible() {
  document.addEventListener('focusin', keepClearOfBars)
  let height = Infinity
  window.addEventListener('resize', () => {
    const isCovered = window.innerHeight < height
    height = window.innerHeight
    const typed = document.activeElement
    // Doesn't scroll when the keyboard closes: the user may have scrolled on to other fields.
    if (isCovered && typed?.matches('input, textarea')) typed.scrollIntoView({ block: 'nearest' })
  })
}
