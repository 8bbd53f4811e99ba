import { shell } from '@shell'
import { EventUtil } from '@/app/events'

/** Closes the page and shows the reason, for pages that can't work without a missing record or right. */
export function closeWithReason(reason: string) {
  shell.toast(reason)
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
}
