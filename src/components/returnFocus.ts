import { watch } from 'vue'

/**
 * Whoever works by ear or keyboard goes on where he was when the panel opened, not at the top of the page. `panel` is
 * empty while none is open. A panel may lead to another page, which then has the focus.
 */
export function useReturnFocus(panel: () => unknown) {
  let opener: Element | null = null
  watch(panel, (open) => {
    if (open) opener = document.activeElement
    else if (document.hasFocus() && opener instanceof HTMLElement) opener.focus({ preventScroll: true })
  }, { flush: 'post' })
}
