import { EventUtil, useEvent } from '@/app/events'
import { NativeUtil } from '@/native'

const { BACK_BUTTON, REFRESH_LIST } = EventUtil.ENUMS

/** Refreshes the list of to-dos when the user leaves this page, where he may have done some. */
export const refreshTodosOnLeaving = () =>
  useEvent(BACK_BUTTON, () => {
    NativeUtil.triggerIn('needHandle', REFRESH_LIST)
  })
