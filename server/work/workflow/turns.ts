import { APPROVAL_DOCUMENT_STATUS, APPROVAL_STEP } from '../../../src/services/workflow/records'
import { throwRefusal, type SignedCall, timeWithSlashes } from '../../action'
import { accounts, memberships, organisations, projects, NO_ID } from '../../company/records'
import type { Store } from '../../store/store'
import { assignTasks, sendMessage } from '../tasks'
import {
  countOverdueDays,
  type ApprovalFlow,
  approvalFlows,
  ApprovalFlowStatus,
  readApprovalTurnLimit,
  type StoredNode,
} from './flows'
import type { DocumentKind, DocumentRow } from './kinds'

export const APPROVAL_MESSAGE = { WAITING: 12, SENT_BACK: 13, APPROVED: 14, COPIED: 17 } as const
const { ON_SITE } = APPROVAL_DOCUMENT_STATUS

/**
 * An account's name and organisation. Throws unless it belongs to the asker's group or to a firm that works for the
 * group.
 */
export function readApprovalRoutePerson({ store, asker }: SignedCall, AccountID: string) {
  const account = store.whole.table(accounts).get(AccountID)
  const [place] = store.whole.table(memberships).where({ AccountID, TopOrgID: asker.organisation.TopOrgID })
  if (!account || !place) return throwRefusal('所选人员不存在')
  return {
    AccountID,
    AccountName: account.UserName,
    OrgName: store.whole.table(organisations).get(place.OrgID)?.name ?? '',
  }
}

/** The account that decides for the owner's office after the route: a manager who isn't on the route. */
function officeOf(store: Store, ProID: string, nodes: readonly StoredNode[]): string {
  const TopOrgID = store.whole.table(projects).get(ProID)?.TopOrgID
  const routeIds = new Set(nodes.map(({ AccountID }) => AccountID))
  const people = store.whole
    .table(memberships)
    .where({ TopOrgID })
    .filter(({ AccountID }) => !routeIds.has(AccountID))
  const somebody =
    people.find(({ role }) => role === 'groupManager') ?? people.find(({ role }) => role === 'regionManager')
  return somebody?.AccountID ?? throwRefusal('甲方没有可审批的人员')
}

export const requireProjectRow = (store: Store, ProID: string) =>
  store.whole.table(projects).get(ProID) ?? throwRefusal('项目不存在')

/**
 * Gives a to-do and a message to the person whose turn it is. After the last approval, tells the author and all who get
 * a copy.
 */
export function notifyNextApprover(
  store: Store,
  kind: DocumentKind,
  flow: ApprovalFlow,
  title: string,
  code: number,
): void {
  const row = store.whole.table(kind.table).get(flow.BusinessTableID)!
  const step = {
    module: kind.module,
    record: flow.BusinessTableID,
    place: requireProjectRow(store, row.ProID),
    title,
    text: kind.nameOf(row),
    type: kind.type,
  }
  assignTasks(store, { ...step, code, next: flow.CurrentAccountID ? [flow.CurrentAccountID] : [] })
  if (flow.Status !== ApprovalFlowStatus.ended) return
  for (const AccountID of new Set([flow.CreaterID, ...flow.copied.map((each) => each.AccountID)])) {
    sendMessage(store, AccountID, { ...step, code: APPROVAL_MESSAGE.APPROVED, next: [] })
  }
}

/**
 * Passes the turn to the person with the index `place` on the route, and gives the document its new status. Ends the
 * approval if nobody is left.
 */
export function passApprovalTurn(
  store: Store,
  kind: DocumentKind,
  flow: ApprovalFlow,
  place: number,
  Status: number,
): ApprovalFlow {
  const { nodes, BusinessTableID } = flow
  const hasEnded = place >= nodes.length && kind.nextOfficeStatus[Status] === undefined
  const turn = hasEnded
    ? ''
    : (nodes[place]?.AccountID ?? officeOf(store, requireDocumentRow(store, kind, BusinessTableID).ProID, nodes))
  const time = timeWithSlashes()
  store.whole.table(kind.table).update(BusinessTableID, { Status })
  return store.table(approvalFlows).update(flow.FlowID, {
    place,
    CurrentAccountID: turn,
    since: time,
    UpdateTime: time,
    Status: hasEnded ? ApprovalFlowStatus.ended : ApprovalFlowStatus.running,
  })
}

export const requireDocumentRow = (store: Store, { table }: DocumentKind, id: string): DocumentRow =>
  store.whole.table(table).get(id) ?? throwRefusal('单据不存在')

/** Adds to the approval's log what the asker has done with the document. */
export function addToApprovalLog(
  { store, asker }: SignedCall,
  flow: ApprovalFlow,
  Status: number,
  opinion: string,
): ApprovalFlow {
  const { ID: AccountID, UserName: AccountName } = asker.account
  const NodeID = flow.nodes[flow.place]?.NodeID ?? NO_ID
  const step = {
    NodeID,
    AccountID,
    AccountName,
    OrgName: asker.organisation.name,
    LogTime: timeWithSlashes(),
    Desciption: opinion,
    Status,
    WorkDay: Status === APPROVAL_STEP.STARTED ? 0 : countOverdueDays(flow.since, readApprovalTurnLimit(store)),
  }
  return store.table(approvalFlows).update(flow.FlowID, { log: [...flow.log, step] })
}

export function submitForApproval(call: SignedCall, kind: DocumentKind, flow: ApprovalFlow, opinion = ''): void {
  if (flow.nodes.length < 2) throwRefusal('至少添加一位现场确认人员')
  const submittedFlow = passApprovalTurn(
    call.store,
    kind,
    addToApprovalLog(call, flow, APPROVAL_STEP.STARTED, opinion),
    1,
    ON_SITE,
  )
  notifyNextApprover(
    call.store,
    kind,
    submittedFlow,
    `${kind.nameOf(requireDocumentRow(call.store, kind, flow.BusinessTableID))}待审批`,
    APPROVAL_MESSAGE.WAITING,
  )
  for (const { AccountID } of submittedFlow.copied) {
    const row = requireDocumentRow(call.store, kind, submittedFlow.BusinessTableID)
    sendMessage(call.store, AccountID, {
      module: kind.module,
      record: submittedFlow.BusinessTableID,
      place: requireProjectRow(call.store, row.ProID),
      next: [],
      title: '抄送给您',
      text: kind.nameOf(row),
      type: kind.type,
      code: APPROVAL_MESSAGE.COPIED,
    })
  }
}
