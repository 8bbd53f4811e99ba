import { randomUUID } from 'node:crypto'
import { action, publicAction, refuse } from '../../action'
import {
  TASK_CHOOSING,
  TASK_ENDED,
  TASK_SENDING,
  TASK_WAITING,
  createPhotoTaskAtDesk,
  type UploadTask,
  uploadTasks,
} from '../../work/uploadTasks'

/** The desk opens a task, which may take the place of an earlier one: that one's phone hears that it has ended. */
export const Create = publicAction<string | null>(({ content, store }) => {
  const table = store.table(uploadTasks)
  const earlier = table.get(content ?? '')
  if (earlier && createPhotoTaskAtDesk(store, earlier).phase !== 'complete')
    table.put({ ...earlier, Status: TASK_ENDED })
  return table.put({ AUFTID: randomUUID(), AccountID: '', Status: TASK_WAITING, FileCount: 0, seen: Date.now() }).AUFTID
})

/** What the desk watches; null for a task that isn't there. */
export const GetSingle = publicAction<string>(({ content, store }) => {
  const task = store.table(uploadTasks).get(content)
  return task ? createPhotoTaskAtDesk(store, task) : null
})

/** The phone that opens a task first keeps it. */
export const UpdateStatus = action<Pick<UploadTask, 'AUFTID' | 'Status'> & { FileCount?: number }>((call) => {
  const { content, asker, store } = call
  const table = store.table(uploadTasks)
  const task = table.get(content?.AUFTID)
  if (!task || ![TASK_CHOOSING, TASK_SENDING, TASK_ENDED].includes(content.Status)) refuse('任务不存在')
  if (task.AccountID && task.AccountID !== asker.account.ID) refuse('任务已被其他手机打开')
  // New photos would take the places of those that the desk has.
  const isUsedUp = content.Status === TASK_CHOOSING && createPhotoTaskAtDesk(store, task).phase === 'complete'
  if (isUsedUp || task.Status === TASK_ENDED) return { ...task, Status: TASK_ENDED }
  return table.put({
    ...task,
    AccountID: asker.account.ID,
    // A heartbeat may arrive after a later one.
    Status: Math.max(task.Status, content.Status),
    FileCount: content.FileCount ?? task.FileCount,
    seen: Date.now(),
  })
})
