const ROLES = ['button', 'checkbox', 'switch', 'tab']
const PRESSED = ROLES.map((role) => `[role="${role}"]:not(button, a)`).join()

/** The element beside a tab to which an arrow key leads; null for other keys and elements. */
function neighbourOf(tab: HTMLElement, key: string) {
  if (tab.getAttribute('role') !== 'tab') return null
  if (key === 'ArrowRight') return tab.nextElementSibling
  return key === 'ArrowLeft' ? tab.previousElementSibling : null
}

/**
 * Lets the keyboard press elements that have the role of a button, checkbox, switch or tab, but listen to clicks alone.
 */
export function installKeyboardClicks() {
  document.addEventListener('keydown', (event) => {
    const { key, target } = event
    // A key that is held too long would also press what the first press has brought to the front.
    if (event.repeat && key === 'Enter' && !(target instanceof HTMLTextAreaElement)) {
      event.preventDefault()
      return
    }
    if (!(target instanceof HTMLElement) || !target.matches(PRESSED)) return
    const pressed = key === 'Enter' || key === ' ' ? target : neighbourOf(target, key)
    if (!(pressed instanceof HTMLElement) || !pressed.matches(PRESSED)) return
    event.preventDefault()
    pressed.focus()
    pressed.click()
  })
}
