import { shell } from '@shell'
import { noteFailedTap } from '@/app/errorLog'
import { isOffline } from '@/app/online'
import type { RecordFacts } from '@/services/areas'
import { openBusinessPage, pageOfTask } from '@/services/businessPages'
import { CHECK_STATUS, TASK_STATUS, type UserTask, UserTaskUpdateCheckStatus } from '@/services/userTasks'
import { inOneForm } from '@/utils/oneForm'

/** Raised here by the pages that have changed a task's record. */
export const REFRESH_LIST_KEY = '_n_r_l_k_'

type Collection = Pick<RecordFacts, 'ID' | 'FillEimension' | 'InfoGetTemplateID'>

/** A form to be filled in, of which the task itself names the record. */
const COLLECTION = 19

/** Null when the task's own data can't be read. */
export function recordOf({ ModuleCode, BusinessTableID: ID, APPAddress }: UserTask): RecordFacts | null {
  if (ModuleCode !== COLLECTION || !APPAddress) return { ID }
  try {
    const collection = inOneForm(JSON.parse(APPAddress) as Partial<Collection> | null)
    return { ...collection, ID: collection?.ID || ID }
  } catch {
    return null
  }
}

/** Without a network it stays unread, and nobody is bothered with that. */
async function markRead({ CheckStatus, UserTaskID }: UserTask): Promise<boolean> {
  if (CheckStatus === CHECK_STATUS.READ) return true
  if (isOffline()) return false
  const PostContent = { ID: UserTaskID, int1: CHECK_STATUS.READ }
  return UserTaskUpdateCheckStatus({ PostContent }).then(
    () => true,
    () => false,
  )
}

async function findPage(task: UserTask, Status: number) {
  const record = recordOf(task)
  return record && pageOfTask(task.ModuleCode, record, Status === TASK_STATUS.DONE)
}

/** Tasks whose page is being looked for, which takes a slow phone a moment. */
const sought = new Set<string>()

/**
 * Opens the page of the task's record. Answers whether the server knows the task as read now. A second tap, before the
 * page has come, opens no second one. `left` hears when the page has closed.
 */
export async function openTask(task: UserTask, Status: number, left = () => {}): Promise<boolean> {
  const { UserTaskID } = task
  if (sought.has(UserTaskID)) return false
  sought.add(UserTaskID)
  const page = await findPage(task, Status).finally(() => sought.delete(UserTaskID))
  if (!page) {
    shell.toast('数据解析失败，请联系管理员')
    return false
  }
  const query = { ...page.query, call: REFRESH_LIST_KEY, parent: 'needHandle' }
  const opening = openBusinessPage({ ...page, query }).then((view) => view?.on('close', left))
  const [isRead] = await Promise.all([markRead(task), opening.catch((error: unknown) => noteFailedTap(error))])
  return isRead
}
