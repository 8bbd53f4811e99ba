const SECONDS = 2
const LETTERS_A_SECOND = 15
/** Of what fits into its lines. */
const LETTERS = 150

function toastArea(): HTMLElement {
  const phone = document.getElementById('phone')!
  const standing = phone.querySelector<HTMLElement>('.phone-toasts')
  if (standing) return standing
  const area = document.createElement('div')
  area.className = 'phone-toasts'
  phone.append(area)
  return area
}

/** The newest two stand above each other: the second often tells only what follows from the first. */
export function showToast(text: string) {
  const area = toastArea()
  const others = [...area.children]
  for (const other of others) if (other !== others.at(-1) || other.textContent === text) other.remove()
  const toast = document.createElement('div')
  toast.className = 'phone-toast'
  toast.role = 'status'
  toast.textContent = text
  area.append(toast)
  setTimeout(() => toast.remove(), (SECONDS + Math.min(text.length, LETTERS) / LETTERS_A_SECOND) * 1000)
}
