import './tap.css'

const OPEN = 'open'

function button(text: string, value: string) {
  const element = document.createElement('button')
  Object.assign(element, { textContent: text, value })
  return element
}

/**
 * Asks the user for another tap, as browsers open the camera only right after one. Resolves with false when he cancels.
 */
export function askForTap(action: string): Promise<boolean> {
  const dialog = document.createElement('dialog')
  dialog.className = 'phone-tap'
  const form = document.createElement('form')
  form.method = 'dialog'
  form.append(button(action, OPEN), button('取消', ''))
  dialog.append(form)
  document.body.append(dialog)
  dialog.showModal()
  return new Promise((resolve) => {
    dialog.addEventListener('close', () => {
      dialog.remove()
      resolve(dialog.returnValue === OPEN)
    })
  })
}
