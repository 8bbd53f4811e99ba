import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { isOffline } from '@/app/online'
import { NativeUtil } from '@/native'
import { session } from '@/native/stores'
import { TASK_STATUS, UserTaskGetMyCount } from '@/services/userTasks'
import { unreadMessages } from './stored'

/** Makes the page "needHandle" count the unread messages again. */
export const announceMessageChange = () => NativeUtil.triggerIn('needHandle', EventUtil.ENUMS.MESSAGE_CHANGE)

/** Counts the unread messages, and shows their number on the application's icon. */
export async function countUnreadMessagesAndSetBadge(): Promise<number> {
  const { length } = await unreadMessages().catch(() => [])
  shell.push.setBadge(length)
  return length
}

/**
 * Session key: number of the latest request for the open to-dos. Several web views send such requests, and an old
 * response may arrive last.
 */
const COUNTS = 'openTaskCounts'

/** Updates the number on the tab "待办". Returns false if the request fails: the old number stays then. */
export async function updateOpenTaskCount(): Promise<boolean> {
  if (isOffline()) return false
  const turn = (session<number>(COUNTS) ?? 0) + 1
  session(COUNTS, turn)
  const needHandle = await UserTaskGetMyCount({ PostContent: { Status: TASK_STATUS.OPEN } }).catch(() => null)
  if (needHandle === null) return false
  if (turn !== session(COUNTS)) return true
  NativeUtil.storage('BadgeNum', { ...NativeUtil.storage<object>('BadgeNum'), needHandle })
  NativeUtil.triggerIn('footerNav', EventUtil.ENUMS.FOOTER_NAV)
  return true
}
