import { randomUUID } from 'node:crypto'
import type { UploadedTaskFile } from '../../../src/services/album'
import { action, throwRefusal } from '../../action'
import { performOnce } from '../../company/receipts'
import { PHOTO_TASK_ENDED, photoTaskFiles, photoTasks } from '../../work/uploadTasks'

/** Records whether a photo has arrived. */
export const Create = action<UploadedTaskFile>((call) => {
  const { content, asker, store } = call
  const task = store.table(photoTasks).get(content?.AUFTID)
  if (task?.AccountID !== asker.account.ID) throwRefusal('任务不存在')
  if (task.Status === PHOTO_TASK_ENDED) throwRefusal('任务已终止')
  return performOnce(call, 'photo', () =>
    store.table(photoTaskFiles).put({ ...content, AppUploadFileID: randomUUID() }),
  )
})
