import { EventUtil, useEvent } from '@/app/events'
import { NativeUtil } from '@/native'
import { BLUE } from '@/style/colors'

/** Shows a button at the right end of the title bar, with which the user confirms his choice or input. */
export function useConfirmButton(content: string, confirm: () => void, look?: 'highlighted') {
  NativeUtil.setMenuButton([{ content, config: { size: '14px', ...(look && { color: BLUE }) } }])
  useEvent(EventUtil.ENUMS.MENU_BUTTON, confirm)
}
