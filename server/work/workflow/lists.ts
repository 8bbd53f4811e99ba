import { APPROVAL_DOCUMENT_STATUS } from '../../../src/services/workflow/records'
import { createPagedResult, type SignedCall } from '../../action'
import { projects } from '../../company/records'
import { type ApprovalFlow, approvalFlows, ApprovalFlowStatus, isApprovalOverdue } from './flows'
import { type DocumentRow, findDocumentKind } from './kinds'

interface Wish {
  /** The requested list. 1: documents that wait for the user. 2: those on which he has acted. 3: copies for him. */
  Type: number
  Deadline?: unknown
  WorkDayEnum?: unknown
}

const LISTS: Record<number, (flow: ApprovalFlow, accountID: string) => boolean> = {
  1: ({ CurrentAccountID }, id) => CurrentAccountID === id,
  2: ({ CurrentAccountID, log }, id) => CurrentAccountID !== id && log.some(({ AccountID }) => AccountID === id),
  3: ({ copied }, id) => copied.some(({ AccountID }) => AccountID === id),
}

/**
 * One page of one of the asker's lists, with documents of all kinds, the last changed first. People who work for two
 * groups see only documents of the group for which they are signed in.
 */
export function listApprovals({ content: { Type, ...limit }, page, store, asker }: SignedCall<Wish>) {
  const concerns = LISTS[Type] ?? (() => false)
  const isOfGroup = ({ ProID }: DocumentRow) =>
    store.whole.table(projects).get(ProID)?.TopOrgID === asker.organisation.TopOrgID
  const listedFlows = store
    .table(approvalFlows)
    .all()
    .filter((flow) => flow.Status !== ApprovalFlowStatus.draft && concerns(flow, asker.account.ID))
    .sort((one, other) => (one.UpdateTime < other.UpdateTime ? 1 : -1))
    .flatMap((flow) => {
      const kind = findDocumentKind(flow.BusinessType)
      const row = store.whole.table(kind.table).get(flow.BusinessTableID)
      return row && isOfGroup(row) && row.Status !== APPROVAL_DOCUMENT_STATUS.VOID
        ? [{ flow, FlowName: () => kind.nameOf(row) }]
        : []
    })
  const { Items, ...rest } = createPagedResult(listedFlows, page)
  return {
    ...rest,
    Items: Items.map(({ flow, FlowName }) => ({
      BusinessType: flow.BusinessType,
      BusinessTableID: flow.BusinessTableID,
      FlowName: FlowName(),
      UpdateTime: flow.UpdateTime,
      IsOver: isApprovalOverdue(flow, limit),
    })),
  }
}
