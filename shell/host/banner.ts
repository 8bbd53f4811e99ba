const SECONDS = 6
/** In px. Moving a finger up this far removes the banner. */
const SWIPE = 20
/** In ms. A new banner ignores taps for this long: they were meant for the page below. */
const UNSEEN = 500

interface Banner {
  title: string
  content: string
  tap: () => void
}

let hide = () => {}

export const hideBanner = () => hide()

/** Shows a notification over the current page, in place of an earlier notification. */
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
  // Ignores taps for `UNSEEN` ms from the moment when the banner is drawn: a busy phone draws it late.
  requestAnimationFrame(() =>
    setTimeout(() => {
      banner.style.pointerEvents = ''
    }, UNSEEN),
  )
}
