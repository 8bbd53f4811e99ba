import { randomUUID } from 'node:crypto'
import { action, publicAction, throwRefusal } from '../../action'
import {
  PHOTO_TASK_CHOOSING,
  PHOTO_TASK_ENDED,
  PHOTO_TASK_SENDING,
  PHOTO_TASK_WAITING,
  createPhotoTaskProgress,
  type PhotoTask,
  photoTasks,
} from '../../work/uploadTasks'

/**
 * Creates a photo task for the page on a computer, and returns its id. Ends the earlier task that the request names,
 * unless that is complete.
 */
export const Create = publicAction<string | null>(({ content, store }) => {
  const table = store.table(photoTasks)
  const earlier = table.get(content ?? '')
  if (earlier && createPhotoTaskProgress(store, earlier).phase !== 'complete')
    table.put({ ...earlier, Status: PHOTO_TASK_ENDED })
  return table.put({ AUFTID: randomUUID(), AccountID: '', Status: PHOTO_TASK_WAITING, FileCount: 0, seen: Date.now() })
    .AUFTID
})

/** The state of a photo task, which the page on the computer shows. Null for an unknown task. */
export const GetSingle = publicAction<string>(({ content, store }) => {
  const task = store.table(photoTasks).get(content)
  return task ? createPhotoTaskProgress(store, task) : null
})

/** Reports what the phone does with a photo task. Refuses all users but the first one who opened the task. */
export const UpdateStatus = action<Pick<PhotoTask, 'AUFTID' | 'Status'> & { FileCount?: number }>((call) => {
  const { content, asker, store } = call
  const table = store.table(photoTasks)
  const task = table.get(content?.AUFTID)
  if (!task || ![PHOTO_TASK_CHOOSING, PHOTO_TASK_SENDING, PHOTO_TASK_ENDED].includes(content.Status))
    throwRefusal('任务不存在')
  if (task.AccountID && task.AccountID !== asker.account.ID) throwRefusal('任务已被其他手机打开')
  // Tells the phone that a complete task has ended: further photos would replace those that have arrived.
  const isUsedUp = content.Status === PHOTO_TASK_CHOOSING && createPhotoTaskProgress(store, task).phase === 'complete'
  if (isUsedUp || task.Status === PHOTO_TASK_ENDED) return { ...task, Status: PHOTO_TASK_ENDED }
  return table.put({
    ...task,
    AccountID: asker.account.ID,
    // Never sets an earlier status: reports may arrive in the wrong order.
    Status: Math.max(task.Status, content.Status),
    FileCount: content.FileCount ?? task.FileCount,
    seen: Date.now(),
  })
})
