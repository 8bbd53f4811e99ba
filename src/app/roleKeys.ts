const ROLES = ['button', 'checkbox', 'switch', 'tab']
const PRESSED = ROLES.map((role) => `[role="${role}"]:not(button, a)`).join()

/** Beside a tab, where an arrow key leads. */
function neighbourOf(tab: HTMLElement, key: string) {
  if (tab.getAttribute('role') !== 'tab') return null
  if (key === 'ArrowRight') return tab.nextElementSibling
  return key === 'ArrowLeft' ? tab.previousElementSibling : null
}

/** Rows, and the cells, ticks and tabs of the UI kit, call themselves buttons, but hear the finger alone. */
export function installRoleKeys() {
  document.addEventListener('keydown', (event) => {
    const { key, target } = event
    if (!(target instanceof HTMLElement) || !target.matches(PRESSED)) return
    const pressed = key === 'Enter' || key === ' ' ? target : neighbourOf(target, key)
    if (!(pressed instanceof HTMLElement) || !pressed.matches(PRESSED)) return
    event.preventDefault()
    pressed.focus()
    pressed.click()
  })
}
