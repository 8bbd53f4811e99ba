import { randomUUID } from 'node:crypto'
import type { Feedback } from '../../../src/services/feedback'
import { action, refuse, slashTime } from '../../action'
import { defineTable } from '../../store/table'

interface KeptFeedback extends Feedback {
  FeedbackID: string
  CreaterID: string
  CreateTime: string
}

const feedbacks = defineTable<KeptFeedback>('feedback', 'FeedbackID', { person: 'CreaterID' })

export const Create = action<Feedback>(({ content, store, asker }) => {
  const { FeedbackModel, FeedbackImgList } = content
  if (!FeedbackModel?.Content) refuse('反馈内容必填')
  if (!FeedbackImgList?.length) refuse('至少上传一张反馈图片')
  const FeedbackID = randomUUID()
  store.table(feedbacks).put({
    FeedbackID, FeedbackModel, FeedbackImgList, CreaterID: asker.account.ID, CreateTime: slashTime(),
  })
  return FeedbackID
})
