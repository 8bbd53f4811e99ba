/*
 * Gives each status of a completion its label and colour; 1, 2 and 255 share the entries of
 * approval documents.
 */
import { approvalDocumentStates } from '@/services/workflow/states'
import { ORANGE, TEAL } from '@/style/colors'

export const changeCompletionStates = {
  1: approvalDocumentStates[1],
  2: approvalDocumentStates[2],
  3: { text: '完工确认审批中', color: ORANGE },
  4: { text: '待确价审批', color: ORANGE },
  5: { text: '确价审批中', color: ORANGE },
  6: { text: '已确价', color: TEAL },
  255: approvalDocumentStates[255],
}
