import { EventUtil } from '@/app/events'
import { useEvent } from '@/app/useEvent'
import { NativeUtil } from '@/native'

/** The button at the right end of the title bar, with which the user hands over what is ticked or filled in. */
export function useConfirm(content: string, confirm: () => void, color?: string) {
  NativeUtil.setMenuButton([{ content, config: { size: '14px', ...(color && { color }) } }])
  useEvent(EventUtil.ENUMS.MENU_BUTTON, confirm)
}
