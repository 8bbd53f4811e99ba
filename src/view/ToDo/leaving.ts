import { EventUtil, useEvent } from '@/app/events'
import { NativeUtil } from '@/native'

const { BACK_BUTTON, REFRESH_LIST } = EventUtil.ENUMS

/** The to-dos, from which the page was opened, may be fewer by now. */
export const refreshTodosOnLeaving = () =>
  useEvent(BACK_BUTTON, () => {
    NativeUtil.triggerIn('needHandle', REFRESH_LIST)
  })
