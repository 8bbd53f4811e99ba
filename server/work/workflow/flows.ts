import {
  APPROVAL_STEP,
  type CommonInfos,
  type CopiedAccount,
  type ApprovalImage,
  type ApprovalFlowNode,
  type ApprovalRouteLog,
} from '../../../src/services/workflow/records'
import type { CostOperateLog } from '../../../src/services/workflow/logs'
import { DAY, parseTime, startOfDay } from '../../times'
import { accounts, NO_ID } from '../../company/records'
import { settingParameters } from '../../dictionaries/records'
import type { Store } from '../../store/store'
import { defineTable } from '../../store/table'
import { documentAttachments } from '../attachments'
import { findDocumentKind } from './kinds'

export const ApprovalFlowStatus = { draft: 0, running: 1, ended: 2 } as const
const notYet = '0001/01/01 00:00:00'

export type StoredNode = ApprovalFlowNode & { NodeID: string; OrgName: string }

/** The approval of a document. */
export interface ApprovalFlow {
  FlowID: string
  BusinessTableID: string
  BusinessType: number
  Status: number
  CreaterID: string
  /** The account whose turn it is; empty once the approval has ended. */
  CurrentAccountID: string
  /** Index in `nodes` of the person whose turn it is; `nodes.length` stands for the owner's office. */
  place: number
  /** When the current turn began. */
  since: string
  UpdateTime: string
  nodes: StoredNode[]
  /** The steps taken, also those before the document was sent back. Empty for a draft. */
  log: ApprovalRouteLog[]
  /** People who get a copy of the document. */
  copied: (CopiedAccount & { ID: string })[]
  images: (ApprovalImage & { ID: string })[]
}

export interface StoredOperateLog extends CostOperateLog {
  ID: string
  BusiessTableID: string
}

/** Users who may see a document see its approval, and so do all people on its route and all who get a copy. */
export const approvalFlows = defineTable<ApprovalFlow>(
  'approval',
  'FlowID',
  ({ BusinessType, BusinessTableID, nodes, copied }, { accountID, sees }) =>
    [...nodes, ...copied].some(({ AccountID }) => AccountID === accountID) ||
    sees(findDocumentKind(BusinessType).table, BusinessTableID),
)
export const operateLogs = defineTable<StoredOperateLog>('operateLog', 'ID', 'server')

export const findApprovalFlow = (store: Store, BusinessTableID: string) =>
  store.table(approvalFlows).where({ BusinessTableID })[0]

const WORKING_DAYS = 2

interface Limit {
  /** Days that a turn may last. */
  Deadline?: unknown
  WorkDayEnum?: unknown
}

/** Reads from the server's settings how long a turn may last. */
export function readApprovalTurnLimit(store: Store): Limit {
  const valueOf = (ParameterID: string) => store.table(settingParameters).get(ParameterID)?.Value
  return {
    Deadline: valueOf('bfdf975b-9529-4f2e-9e1b-7aa3ee415802'),
    WorkDayEnum: valueOf('ea3d7858-bd6c-4598-822c-11e23d51b68e'),
  }
}

/** By how many days, rounded up, a turn that began at `since` exceeds its limit; 0 if it doesn't. */
export function countOverdueDays(since: string, { Deadline, WorkDayEnum }: Limit, now = Date.now()): number {
  const begun = parseTime(since)
  const days = Number(Deadline)
  if (begun === null || !(days > 0)) return 0
  if (Number(WorkDayEnum) !== WORKING_DAYS) return Math.max(0, Math.ceil((now - begun) / DAY - days))
  let passed = 0
  for (let day = startOfDay(begun, { days: 1 }); day <= now; day += DAY) {
    // `day` is midnight in China. Noon there is on the same date in UTC.
    const weekday = new Date(day + DAY / 2).getUTCDay()
    if (weekday !== 0 && weekday !== 6) passed++
  }
  return Math.max(0, passed - days)
}

export const isApprovalOverdue = ({ Status, since }: ApprovalFlow, limit: Limit) =>
  Status === ApprovalFlowStatus.running && countOverdueDays(since, limit) > 0

/** The steps taken and, while the approval runs, an entry for each person on the route who still has to decide. */
function routeLog({ nodes, place, log, Status }: ApprovalFlow): ApprovalRouteLog[] {
  if (Status !== ApprovalFlowStatus.running) return log
  const open = nodes.slice(Math.max(place, 1)).map(({ NodeID, AccountID, AccountName, OrgName }, index) => ({
    NodeID,
    AccountID,
    AccountName,
    OrgName,
    LogTime: notYet,
    WorkDay: 0,
    Desciption: '',
    Status: index || place === 0 ? APPROVAL_STEP.LATER : APPROVAL_STEP.OPEN,
  }))
  return [...log, ...open]
}

/**
 * The people on the route. While the owner's office decides, its approver comes last: phones let him send the document
 * back to the people before him.
 */
function listNodes(store: Store, { nodes, place, CurrentAccountID }: ApprovalFlow): CommonInfos['WorkFlowNodeList'] {
  if (place < nodes.length || !CurrentAccountID) return nodes
  const AccountName = store.table(accounts).get(CurrentAccountID)!.UserName
  return [...nodes, { NodeID: NO_ID, AccountID: CurrentAccountID, AccountName }]
}

/** The approval fields that all kinds of documents share: route, steps, copies, pictures and attachments. */
export function readApprovalFields(store: Store, BusinessTableID: string): CommonInfos {
  const flow = findApprovalFlow(store, BusinessTableID)
  if (!flow) {
    return {
      WorkFlow: null,
      WorkFlowNodeList: [],
      WorkFlowAccountList: [],
      RouteLogList: [],
      ImageList: [],
      FileItemList: [],
    }
  }
  const { FlowID, Status, CreaterID, CurrentAccountID } = flow
  return {
    WorkFlow: { FlowID, Status, CreaterID, CurrentAccountID },
    WorkFlowNodeList: listNodes(store, flow),
    WorkFlowAccountList: flow.copied,
    RouteLogList: routeLog(flow),
    ImageList: flow.images,
    FileItemList: store.table(documentAttachments).where({ BusinessTableID }),
  }
}
