/** Of the field's own letters, a hint never gets smaller. */
const SMALLEST = 0.5

const paper = document.createElement('canvas').getContext('2d')

/** Letters as large as the field has room for, in parts of its own. */
function partFor(field: HTMLInputElement): number {
  const { font, paddingLeft, paddingRight } = getComputedStyle(field)
  paper!.font = font
  const room = field.clientWidth - parseFloat(paddingLeft) - parseFloat(paddingRight)
  return Math.min(1, Math.max(SMALLEST, (room - 1) / paper!.measureText(field.placeholder).width))
}

/** All are measured before one is changed: else each would have the whole page laid out anew. */
function fit(fields: ReadonlySet<HTMLInputElement>) {
  const parts = Array.from(fields, (field) => ({ field, part: partFor(field) }))
  for (const { field, part } of parts) {
    if (part < 1) field.style.setProperty('--hint-part', part.toFixed(2))
    else field.style.removeProperty('--hint-part')
  }
}

/**
 * A hint that is too long for its field is written smaller, so that it can be read to its end. The style sheet starts an
 * animation as soon as a hint is in sight.
 */
export function keepHintsWhole() {
  const shown = new Set<HTMLInputElement>()
  document.addEventListener('animationstart', ({ animationName, target }) => {
    if (animationName !== 'hint-shown' || !(target instanceof HTMLInputElement) || !paper) return
    // Still before the picture in which they appear.
    if (!shown.size)
      requestAnimationFrame(() => {
        fit(shown)
        shown.clear()
      })
    shown.add(target)
  })
}
