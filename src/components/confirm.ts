import { EventUtil, useEvent } from '@/app/events'
import { NativeUtil } from '@/native'
import { BLUE } from '@/style/colors'

/** The button at the right end of the title bar, with which the user hands over what is ticked or filled in. */
export function useConfirm(content: string, confirm: () => void, look?: 'highlighted') {
  NativeUtil.setMenuButton([{ content, config: { size: '14px', ...(look && { color: BLUE }) } }])
  useEvent(EventUtil.ENUMS.MENU_BUTTON, confirm)
}
