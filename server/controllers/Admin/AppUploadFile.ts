import { action, throwRefusal } from '../../action'
import type { UploadedTaskFile } from '../../../src/services/album'
import { PHOTO_TASK_ENDED, photoTaskFiles, photoTasks } from '../../work/uploadTasks'

/**
 * Records whether a photo has arrived. A phone that got no response reports the photo again, which adds no second one.
 */
export const Create = action<UploadedTaskFile>(({ content, asker, store }) => {
  const task = store.table(photoTasks).get(content?.AUFTID)
  if (task?.AccountID !== asker.account.ID) throwRefusal('任务不存在')
  if (task.Status === PHOTO_TASK_ENDED) throwRefusal('任务已终止')
  return store.table(photoTaskFiles).put({ ...content, AppUploadFileID: `${content.AUFTID} ${content.ObjIndex}` })
})
