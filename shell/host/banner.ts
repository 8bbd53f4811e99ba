const SECONDS = 6
/** A finger that moves up so far, in px, puts the banner away. */
const SWIPE = 20
/** ms in which nobody can have seen it yet: a finger that comes down means what lies below. */
const UNSEEN = 500

interface Banner {
  title: string
  content: string
  tap: () => void
}

let hide = () => {}

export const hideBanner = () => hide()

/** A notification over the page that the user looks at; the newest takes the place of the one before. */
export function showBanner({ title, content, tap }: Banner) {
  hide()
  const banner = document.createElement('button')
  banner.className = 'phone-banner'
  banner.type = 'button'
  const [heading, text] = [document.createElement('strong'), document.createElement('span')]
  heading.textContent = title
  text.textContent = content
  banner.append(heading, text)
  const timer = setTimeout(() => hide(), SECONDS * 1000)
  hide = () => {
    clearTimeout(timer)
    banner.remove()
  }
  banner.addEventListener('click', () => {
    hide()
    tap()
  })
  let start = 0
  banner.addEventListener('pointerdown', ({ clientY }) => {
    start = clientY
  })
  banner.addEventListener('pointermove', ({ clientY, buttons }) => {
    if (buttons && start - clientY > SWIPE) hide()
  })
  banner.style.pointerEvents = 'none'
  document.getElementById('phone')!.append(banner)
  // A busy phone draws it late.
  requestAnimationFrame(() =>
    setTimeout(() => {
      banner.style.pointerEvents = ''
    }, UNSEEN),
  )
}
