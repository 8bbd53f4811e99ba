import { action } from '../../action'
import { accounts, memberships } from '../../company/records'
import { findApprovalFlow } from '../../work/workflow/flows'
import { findDocumentKind } from '../../work/workflow/kinds'

/** The owner's clerk who keeps the documents of this record's project; null if there is none. */
export const GetSingle = action<{ BusinessTableID: string }>(({ content: { BusinessTableID }, store }) => {
  const flow = findApprovalFlow(store, BusinessTableID)
  const row =
    flow &&
    (store.table(findDocumentKind(flow.BusinessType).table).get(BusinessTableID) as { ProOrgID?: string } | undefined)
  const [clerk] = row ? store.whole.table(memberships).where({ OrgID: row.ProOrgID, role: 'recordClerk' }) : []
  const account = clerk && store.whole.table(accounts).get(clerk.AccountID)
  return account ? { AccountName: account.UserName, Phone: account.Mobile } : null
})
