import { shell } from '@shell'
import { EventUtil } from '@/app/events'

/** A page that lacks what it is about says so, and closes. */
export function turnBack(reason: string) {
  shell.toast(reason)
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
}
