const SECONDS = 6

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
  document.getElementById('phone')!.append(banner)
}
