import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { isOffline } from '@/app/online'
import { NativeUtil } from '@/native'
import { session } from '@/native/stores'
import { TASK_STATUS, UserTaskGetMyCount } from '@/services/userTasks'
import { unreadMessages } from './stored'

/** The page that counts messages hears that they have changed. */
export const announceChange = () => NativeUtil.triggerIn('needHandle', EventUtil.ENUMS.MESSAGE_CHANGE)

/** How many messages are unread; the application's icon shows it, too. */
export async function countUnreadMessages(): Promise<number> {
  const { length } = await unreadMessages().catch(() => [])
  shell.push.setBadge(length)
  return length
}

/** Several web views count, and an older answer may come last. */
const COUNTS = 'openTaskCounts'

/** The number on the tab "待办"; it stays as it is while the server can't be asked. */
export async function countOpenTasks() {
  if (isOffline()) return
  const turn = (session<number>(COUNTS) ?? 0) + 1
  session(COUNTS, turn)
  const needHandle = await UserTaskGetMyCount({ PostContent: { Status: TASK_STATUS.OPEN } }).catch(() => null)
  if (needHandle === null || turn !== session(COUNTS)) return
  NativeUtil.storage('BadgeNum', { ...NativeUtil.storage<object>('BadgeNum'), needHandle })
  NativeUtil.triggerIn('footerNav', EventUtil.ENUMS.FOOTER_NAV)
}
