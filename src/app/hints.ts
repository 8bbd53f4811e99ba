/** The smallest font size of a placeholder, as a share of the field's font size. */
const SMALLEST = 0.5

const paper = document.createElement('canvas').getContext('2d')

/** The font size at which the placeholder fits into its field, as a share of the field's font size. */
function partFor(field: HTMLInputElement): number {
  const { font, paddingLeft, paddingRight } = getComputedStyle(field)
  paper!.font = font
  const room = field.clientWidth - parseFloat(paddingLeft) - parseFloat(paddingRight)
  return Math.min(1, Math.max(SMALLEST, (room - 1) / paper!.measureText(field.placeholder).width))
}

/** Measures all fields before it changes the first: otherwise the browser would lay out the page again for each. */
function fit(fields: ReadonlySet<HTMLInputElement>) {
  const parts = Array.from(fields, (field) => ({ field, part: partFor(field) }))
  for (const { field, part } of parts) {
    if (part < 1) field.style.setProperty('--hint-part', part.toFixed(2))
    else field.style.removeProperty('--hint-part')
  }
}

/**
 * Shrinks placeholders that are too long for their fields. Notices new placeholders by an animation that `base.css`
 * starts.
 */
export function shrinkLongPlaceholders() {
  const shown = new Set<HTMLInputElement>()
  document.addEventListener('animationstart', ({ animationName, target }) => {
    if (animationName !== 'hint-shown' || !(target instanceof HTMLInputElement) || !paper) return
    // Waits for the next frame, to fit all placeholders that appear together.
    if (!shown.size)
      requestAnimationFrame(() => {
        fit(shown)
        shown.clear()
      })
    shown.add(target)
  })
}
