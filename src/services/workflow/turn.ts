import { type CommonInfos, DOCUMENT_STATUS, type FlowNode } from './records'

export interface ApprovalState {
  FlowID: string
  /** The document waits for the user. */
  workFlowShow: boolean
  /** The user has started it. */
  workFlowNodeShow: boolean
  /** To whom it can be sent back. */
  routeList: FlowNode[]
}

/** What the user may do with a document, by whose turn it is. */
export function approvalState(
  infos: CommonInfos | null | undefined,
  Status: number,
  userID: string | undefined,
): ApprovalState {
  const { WorkFlow: flow, WorkFlowNodeList } = infos ?? {}
  const nodes = WorkFlowNodeList ?? []
  const current = nodes.findIndex(({ AccountID }) => AccountID === flow?.CurrentAccountID)
  return {
    FlowID: flow?.FlowID ?? '',
    workFlowShow: Boolean(userID) && flow?.CurrentAccountID === userID && Status !== DOCUMENT_STATUS.DRAFT,
    workFlowNodeShow: Boolean(userID) && nodes[0]?.AccountID === userID,
    routeList: nodes.slice(0, Math.max(0, current)),
  }
}
