import { signedInUser } from '@/app/permissions'
import type { ShownDocument } from '@/components/approval'
import { isOwner } from '@/config/organisations'
import type { ChangeType } from '@/services/changeOrders'
import { KINDS } from './kinds'

/** What the page of a decision gets to know besides, when the user is the last whom a document passes on site. */
export function lastOnSite(
  type: ChangeType,
  { record: { ProID }, approval, infos }: ShownDocument<{ ProID: string | null }>,
  known: { OrgID: string | null; ID: string },
): object {
  const user = signedInUser()
  const isLast = KINDS[type].endsWithOwner
    ? approval.workFlowShow && !approval.workFlowNodeShow && isOwner(user)
    : infos.RouteLogList?.at(-1)?.AccountID === user?.ID
  return isLast ? { checkingLastNode: true, ProID, ...known } : {}
}
