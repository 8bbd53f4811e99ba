import { GREY, ORANGE, TEAL, VERMILION } from '@/style/colors'

/** States of documents under approval, except completions: they have `changeCompletionStates`. */
export const approvalDocumentStates = {
  1: { text: '草稿', color: VERMILION },
  2: { text: '项目现场确认中', color: ORANGE },
  3: { text: '甲方内部审批中', color: ORANGE },
  4: { text: '审批通过', color: TEAL },
  5: { text: '审批不通过', color: VERMILION },
  255: { text: '作废', color: GREY },
}
