import { signedInUser } from '@/app/permissions'
import type { ShownDocument } from '@/components/approval'
import { isOwner } from '@/config/organisations'
import type { ChangeType } from '@/services/changeOrders'
import type { ApprovalState } from '@/services/workflow'
import { KINDS } from './kinds'

/** The user approves for the owner, after whom nobody on site does. */
export const isOwnersTurn = ({ workFlowShow, workFlowNodeShow }: ApprovalState) =>
  workFlowShow && !workFlowNodeShow && isOwner(signedInUser())

/** What the page of a decision gets to know besides, when the user is the last whom a document passes on site. */
export function lastOnSite(
  type: ChangeType,
  { record: { ProID }, approval, infos }: ShownDocument<{ ProID: string | null }>,
  known: { OrgID: string | null; ID: string },
): object {
  const isLast = KINDS[type].endsWithOwner
    ? isOwnersTurn(approval)
    : infos.RouteLogList?.at(-1)?.AccountID === signedInUser()?.ID
  return isLast ? { checkingLastNode: true, ProID, ...known } : {}
}
