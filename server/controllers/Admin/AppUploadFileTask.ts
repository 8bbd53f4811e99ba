import { action, refuse } from '../../action'
import { TASK_ENDED, type UploadTask, uploadTasks } from '../../work/uploadTasks'

/** The web site that shows the codes isn't played here: the first phone that names a task opens it. */
export const UpdateStatus = action<Omit<UploadTask, 'AccountID'>>(({ content, asker, store }) => {
  const { AUFTID, Status, FileCount } = content ?? {}
  if (!AUFTID || ![2, 3, TASK_ENDED].includes(Status)) refuse('任务不存在')
  const table = store.table(uploadTasks)
  const task = table.get(AUFTID) ?? { AUFTID, AccountID: asker.account.ID, Status, FileCount: 0 }
  if (task.AccountID !== asker.account.ID) refuse('任务已被其他手机打开')
  if (task.Status === TASK_ENDED) return task
  return table.put({ ...task, Status, FileCount: FileCount ?? task.FileCount })
})
