import { randomUUID } from 'node:crypto'
import type { Feedback } from '../../../src/services/feedback'
import { action, throwRefusal, timeWithSlashes } from '../../action'
import { pickFields } from '../../company/lists'
import { performOnce } from '../../company/receipts'
import { defineTable } from '../../store/table'

interface KeptFeedback extends Feedback {
  FeedbackID: string
  CreaterID: string
  CreateTime: string
}

const feedbacks = defineTable<KeptFeedback>('feedback', 'FeedbackID', { person: 'CreaterID' })

export const Create = action<Feedback>((call) => {
  const {
    store,
    asker,
    content: { FeedbackModel: sent, FeedbackImgList },
  } = call
  const FeedbackModel = pickFields(sent ?? {}, 'Content', 'FeedbackType', 'FeedbackJson', 'PlatformType')
  if (!FeedbackModel.Content) throwRefusal('反馈内容必填')
  if (!FeedbackImgList?.length) throwRefusal('至少上传一张反馈图片')
  return performOnce(
    call,
    'feedback',
    () =>
      store.table(feedbacks).put({
        FeedbackID: randomUUID(),
        FeedbackModel,
        FeedbackImgList,
        CreaterID: asker.account.ID,
        CreateTime: timeWithSlashes(),
      }).FeedbackID,
    { correct: (id) => void store.table(feedbacks).update(id, { FeedbackModel, FeedbackImgList }) },
  )
})
