/** Between a field and the foot, in px. */
const GAP = 12

/** The browser scrolls as somebody types: what he writes would come to lie under the foot of the page. */
function clearFoot({ target }: FocusEvent) {
  const foot = document.querySelector<HTMLElement>('.foot-bar')
  // A field in the foot stands still, and the page would move on with every letter.
  const covered = !foot || foot.contains(target as Node) ? 0 : foot.offsetHeight + GAP
  document.documentElement.style.scrollPaddingBottom = `${covered}px`
}

/** Between the title bar and the foot, also where the browser draws the keyboard over the page and the shell makes room. */
export function keepFieldInSight() {
  document.addEventListener('focusin', clearFoot)
  let height = Infinity
  window.addEventListener('resize', () => {
    const isCovered = window.innerHeight < height
    height = window.innerHeight
    const typed = document.activeElement
    // Whoever puts the keyboard away may have scrolled on to the next fields.
    if (isCovered && typed?.matches('input, textarea')) typed.scrollIntoView({ block: 'nearest' })
  })
}
