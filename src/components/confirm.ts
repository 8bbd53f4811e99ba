import { onScopeDispose } from 'vue'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'

/** The button at the right end of the title bar, with which the user hands over what is ticked or filled in. */
export function useConfirm(content: string, confirm: () => void, color?: string) {
  NativeUtil.setMenuButton([{ content, config: { size: '14px', ...(color && { color }) } }])
  EventUtil.on(EventUtil.ENUMS.MENU_BUTTON, confirm)
  onScopeDispose(() => EventUtil.off(EventUtil.ENUMS.MENU_BUTTON, confirm))
}
