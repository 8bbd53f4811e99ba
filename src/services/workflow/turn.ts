import { type CommonInfos, APPROVAL_DOCUMENT_STATUS, type ApprovalFlowNode } from './records'

/** A person to whom a document can be sent back. */
export interface EarlierApprovalNode extends ApprovalFlowNode {
  OrgName?: string | null
}

export interface ApprovalState {
  FlowID: string
  /** True if it is the user's turn, and the document is no draft. */
  workFlowShow: boolean
  /** True if the user is the author of the document. */
  workFlowNodeShow: boolean
  routeList: EarlierApprovalNode[]
}

/** What the user can do with a document now. */
export function approvalStateForUser(
  infos: CommonInfos | null | undefined,
  Status: number,
  userID: string | undefined,
): ApprovalState {
  const { WorkFlow: flow, WorkFlowNodeList, RouteLogList } = infos ?? {}
  const nodes = WorkFlowNodeList ?? []
  const current = nodes.findIndex(({ AccountID }) => AccountID === flow?.CurrentAccountID)
  return {
    FlowID: flow?.FlowID ?? '',
    workFlowShow: Boolean(userID) && flow?.CurrentAccountID === userID && Status !== APPROVAL_DOCUMENT_STATUS.DRAFT,
    workFlowNodeShow: Boolean(userID) && nodes[0]?.AccountID === userID,
    routeList: nodes.slice(0, Math.max(0, current)).map((node) => ({
      ...node,
      OrgName: RouteLogList?.find(({ AccountID }) => AccountID === node.AccountID)?.OrgName,
    })),
  }
}
