import { type Ref, watch } from 'vue'
import { isBackEventFromUser } from '@/app/backKey'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'

/**
 * Lets the back key close an open panel instead of the page. When the panel closes, the element that had the focus
 * before gets it back. `isOpen` may return any truthy value.
 */
export function usePanelBackKey(isOpen: () => unknown, close: () => void) {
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
    if (!isOpen() || !isBackEventFromUser()) return
    event.preventDefault()
    event.stopPropagation()
    close()
  }
  useEvent(EventUtil.ENUMS.BACK_BUTTON, closeFirst, true)
}

export const useBackKeyToClosePanel = (open: Ref<boolean>) =>
  usePanelBackKey(
    () => open.value,
    () => {
      open.value = false
    },
  )
