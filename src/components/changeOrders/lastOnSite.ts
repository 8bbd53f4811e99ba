import { signedInUser } from '@/app/permissions'
import type { ShownDocument } from '@/components/approval'
import { worksForOwner } from '@/config/organisations'
import type { ChangeType } from '@/services/changeOrders'
import type { ApprovalState } from '@/services/workflow'
import { CHANGE_TYPE_SETTINGS } from './kinds'

/** True if the document waits for the decision of the user, who belongs to the owner. */
export const isOwnerDecisionPending = ({ workFlowShow, workFlowNodeShow }: ApprovalState) =>
  workFlowShow && !workFlowNodeShow && worksForOwner(signedInUser())

/** Additional parameters for the opinion page if the user is the last approver on site; otherwise none. */
export function lastApproverParameters(
  type: ChangeType,
  { record: { ProID }, approval, infos }: ShownDocument<{ ProID: string | null }>,
  ids: { OrgID: string | null; ID: string },
): object {
  const isLast = CHANGE_TYPE_SETTINGS[type].endsWithOwner
    ? isOwnerDecisionPending(approval)
    : infos.RouteLogList?.at(-1)?.AccountID === signedInUser()?.ID
  return isLast ? { checkingLastNode: true, ProID, ...ids } : {}
}
