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

/** From the bottom of the screen, in px: over the buttons that stand there. */
const LOWEST = 92
const STEP = 40
const STEPS = 11
/** The title stays in sight. */
const BAR = 44
/** In ms. */
const LOOKING = 200

/** Whether the page in front has something to tap at this point of the screen. */
function hasControlAt(x: number, y: number): boolean {
  const view = document.elementFromPoint(x, y)
  if (!(view instanceof HTMLIFrameElement)) return false
  const { left, top } = view.getBoundingClientRect()
  return Boolean(view.contentDocument?.elementFromPoint(x - left, y - top)?.closest('button, a, [role=button]'))
}

/** A failure often speaks of the button that offers another try: both can be read, where there is room between buttons. */
function standClear(area: HTMLElement) {
  const { left, right, top, bottom } = area.getBoundingClientRect()
  const now = parseFloat(area.style.bottom)
  const isFree = (place: number) =>
    top - place + now > BAR &&
    [left, (left + right) / 2, right].every((x) =>
      [top, (top + bottom) / 2, bottom].every((y) => !hasControlAt(x, y - place + now)),
    )
  const places = Array.from({ length: STEPS }, (_, step) => LOWEST + step * STEP)
  area.style.bottom = `${[now, ...places].find(isFree) ?? LOWEST}px`
}

/** What was sent while its user took a call has ended by the time he comes back, and nothing else tells him how. */
function onceSeen(act: () => void) {
  if (document.hidden) document.addEventListener('visibilitychange', () => onceSeen(act), { once: true })
  else act()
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
  area.style.bottom = `${LOWEST}px`
  // The page may still slide in, and shows what has failed a moment later.
  const looking = setInterval(() => standClear(area), LOOKING)
  const remove = () => {
    clearInterval(looking)
    toast.remove()
  }
  onceSeen(() => setTimeout(remove, (SECONDS + Math.min(text.length, LETTERS) / LETTERS_A_SECOND) * 1000))
}
