import type { ShownDocument } from '@/components/approval'
import { NativeUI } from '@/native/ui'
import { APPROVAL_DOCUMENT_STATUS } from '@/services/workflow'

/** The name under which the server has the categories of attachments for declarations. */
export const PILE_DECLARATION_ITEM_NAME = '桩基记录申报审批'

/** Asks the user for the number of piles in the drawings. Returns null if he cancels. */
export const askDrawingPileCount = () => NativeUI.showInput('请输入图纸总桩数', 'number').catch(() => null)

const NOT_ACTED: readonly unknown[] = [0, 1]

/** Whether the user can revoke the declaration. Its author can do so until the first approver has acted. */
export function canRevokePileDeclaration({
  record,
  infos,
  approval,
}: Pick<ShownDocument<{ Status: number }>, 'record' | 'infos' | 'approval'>): boolean {
  const first = infos.RouteLogList?.[1]
  return (
    approval.workFlowNodeShow &&
    record.Status !== APPROVAL_DOCUMENT_STATUS.DRAFT &&
    record.Status !== APPROVAL_DOCUMENT_STATUS.VOID &&
    NOT_ACTED.includes(first?.Status)
  )
}
