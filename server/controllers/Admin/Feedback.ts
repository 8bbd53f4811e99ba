import { randomUUID } from 'node:crypto'
import type { Feedback } from '../../../src/services/feedback'
import { action, refuse, slashTime } from '../../action'
import { only } from '../../company/lists'
import { once } from '../../company/receipts'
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
  const FeedbackModel = only(sent ?? {}, 'Content', 'FeedbackType', 'FeedbackJson', 'PlatformType')
  if (!FeedbackModel.Content) refuse('反馈内容必填')
  if (!FeedbackImgList?.length) refuse('至少上传一张反馈图片')
  return once(
    call,
    'feedback',
    () =>
      store.table(feedbacks).put({
        FeedbackID: randomUUID(),
        FeedbackModel,
        FeedbackImgList,
        CreaterID: asker.account.ID,
        CreateTime: slashTime(),
      }).FeedbackID,
    { correct: (id) => void store.table(feedbacks).update(id, { FeedbackModel, FeedbackImgList }) },
  )
})
