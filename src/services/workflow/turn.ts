import { type CommonInfos, DOCUMENT_STATUS, type FlowNode } from './records'

/** Somebody to whom a document can be sent back. */
export interface EarlierNode extends FlowNode {
  OrgName?: string | null
}

export interface ApprovalState {
  FlowID: string
  /** The document waits for the user. */
  workFlowShow: boolean
  /** The user has started it. */
  workFlowNodeShow: boolean
  routeList: EarlierNode[]
}

/** What the user may do with a document, by whose turn it is. */
export function approvalState(
  infos: CommonInfos | null | undefined,
  Status: number,
  userID: string | undefined,
): ApprovalState {
  const { WorkFlow: flow, WorkFlowNodeList, RouteLogList } = infos ?? {}
  const nodes = WorkFlowNodeList ?? []
  const current = nodes.findIndex(({ AccountID }) => AccountID === flow?.CurrentAccountID)
  return {
    FlowID: flow?.FlowID ?? '',
    workFlowShow: Boolean(userID) && flow?.CurrentAccountID === userID && Status !== DOCUMENT_STATUS.DRAFT,
    workFlowNodeShow: Boolean(userID) && nodes[0]?.AccountID === userID,
    routeList: nodes.slice(0, Math.max(0, current)).map((node) => ({
      ...node,
      OrgName: RouteLogList?.find(({ AccountID }) => AccountID === node.AccountID)?.OrgName,
    })),
  }
}
