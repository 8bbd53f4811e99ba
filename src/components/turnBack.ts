import { shell } from '@shell'
import { EventUtil } from '@/app/events'

/** Shows the reason and closes the page, for example because a record or a right is missing. */
export function closePageWithReason(reason: string) {
  shell.toast(reason)
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
}
