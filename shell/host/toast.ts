const SECONDS = 2
const LETTERS_A_SECOND = 15
/** Longer texts stay visible longer, up to this many characters: no more fit into a toast. */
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

/** In px from the bottom of the screen, above the buttons at the foot of a page. */
const LOWEST = 92
const STEP = 40
const STEPS = 11
/** In px from the top of the screen. Toasts don't move up further than this, to keep the title bar free. */
const BAR = 44
/** In ms. How often the toasts check whether they cover a button. */
const BUTTON_CHECK_INTERVAL = 200

/** Whether the page has a button or a link at this point of the screen. */
function hasControlAt(view: Element | null, x: number, y: number): boolean {
  if (!(view instanceof HTMLIFrameElement)) return false
  const { left, top } = view.getBoundingClientRect()
  return Boolean(view.contentDocument?.elementFromPoint(x - left, y - top)?.closest('button, a, [role=button]'))
}

/**
 * Moves the toasts to a place where they cover no button, if there is one: an error message often speaks of a button.
 */
function standClear(area: HTMLElement) {
  const { left, right, top, bottom } = area.getBoundingClientRect()
  const now = parseFloat(area.style.bottom)
  const middle = (left + right) / 2
  const front = document.elementFromPoint(middle, top)
  function isFree(place: number): boolean {
    const up = place - now
    if (top - up <= BAR) return false
    // Looks at a point every `STEP` px, so that it misses no button: all are higher than that.
    for (let y = top; y < bottom + STEP; y += STEP)
      if ([left, middle, right].some((x) => hasControlAt(front, x, Math.min(y, bottom) - up))) return false
    return true
  }
  const places = Array.from({ length: STEPS }, (_, step) => LOWEST + step * STEP)
  area.style.bottom = `${[now, ...places].find(isFree) ?? LOWEST}px`
}

/**
 * Waits until the application is visible: a message that appears while the user is in another application must still be
 * there when he returns.
 */
function onceSeen(act: () => void) {
  if (document.hidden) document.addEventListener('visibilitychange', () => onceSeen(act), { once: true })
  else act()
}

/**
 * Shows a message for some seconds. The newest two stay visible together, as the second often follows from the first.
 */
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
  // Repeated, because the page may still slide in or show new buttons.
  const looking = setInterval(() => standClear(area), BUTTON_CHECK_INTERVAL)
  const remove = () => {
    clearInterval(looking)
    toast.remove()
  }
  onceSeen(() => setTimeout(remove, (SECONDS + Math.min(text.length, LETTERS) / LETTERS_A_SECOND) * 1000))
}
