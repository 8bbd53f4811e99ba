import { shell } from '@shell'
import { showAndLogFailure } from '@/app/errorLog'
import { isOffline } from '@/app/online'
import type { RecordLinkFields } from '@/services/areas'
import { openBusinessPage, findPageOfUserTask } from '@/services/businessPages'
import { TASK_READ_STATUS, TASK_STATUS, type UserTask, UserTaskUpdateCheckStatus } from '@/services/userTasks'
import { normalizeServerValues } from '@/utils/oneForm'

/** The event with which pages tell the list of tasks that they have changed a task's record. */
export const REFRESH_LIST_KEY = '_n_r_l_k_'

type Collection = Pick<RecordLinkFields, 'ID' | 'FillEimension' | 'InfoGetTemplateID'>

/** The module code of information collections: their tasks hold the record's link fields in `APPAddress`. */
const COLLECTION = 19

/** Returns the fields that lead to the task's record, or null if they can't be read. */
export function linkFieldsOfTask({ ModuleCode, BusinessTableID: ID, APPAddress }: UserTask): RecordLinkFields | null {
  if (ModuleCode !== COLLECTION || !APPAddress) return { ID }
  try {
    const collection = normalizeServerValues(JSON.parse(APPAddress) as Partial<Collection> | null)
    return { ...collection, ID: collection?.ID || ID }
  } catch {
    return null
  }
}

/** Marks the task as read, unless it is already. Returns whether it is read now. Shows no failures. */
async function markRead({ CheckStatus, UserTaskID }: UserTask): Promise<boolean> {
  if (CheckStatus === TASK_READ_STATUS.READ) return true
  if (isOffline()) return false
  const PostContent = { ID: UserTaskID, int1: TASK_READ_STATUS.READ }
  return UserTaskUpdateCheckStatus({ PostContent }).then(
    () => true,
    () => false,
  )
}

async function findPage(task: UserTask, Status: number) {
  const record = linkFieldsOfTask(task)
  return record && findPageOfUserTask(task.ModuleCode, record, Status === TASK_STATUS.DONE)
}

/** Ids of tasks whose page is being looked up, which can take a moment. */
const sought = new Set<string>()

/**
 * Opens the page of the task's record, and calls `left` when that page closes. Ignores further taps while the page is
 * being looked up. Returns whether the task is read now.
 */
export async function openPageOfTask(task: UserTask, Status: number, left = () => {}): Promise<boolean> {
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
  const [isRead] = await Promise.all([markRead(task), opening.catch((error: unknown) => showAndLogFailure(error))])
  return isRead
}
