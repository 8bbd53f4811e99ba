import { type Ref, watch } from 'vue'
import { isBackPressed } from '@/app/backKey'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'

/**
 * A panel over the page, `isOpen` while it answers something. The back key closes the panel before the page. Whoever
 * works by ear or keyboard then goes on where he was; where the panel has led to another page, that one has the focus.
 */
export function usePanel(isOpen: () => unknown, close: () => void) {
  let opener: Element | null = null
  watch(
    isOpen,
    (open) => {
      if (open) opener = document.activeElement
      else if (document.hasFocus() && opener instanceof HTMLElement) opener.focus({ preventScroll: true })
    },
    { flush: 'post' },
  )

  function closeFirst(event: EventRecord) {
    if (!isOpen() || !isBackPressed()) return
    event.preventDefault()
    event.stopPropagation()
    close()
  }
  useEvent(EventUtil.ENUMS.BACK_BUTTON, closeFirst, true)
}

export const useOpenPanel = (open: Ref<boolean>) =>
  usePanel(
    () => open.value,
    () => {
      open.value = false
    },
  )
