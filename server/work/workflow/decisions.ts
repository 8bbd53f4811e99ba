import { APPROVAL_DOCUMENT_STATUS, APPROVAL_STEP } from '../../../src/services/workflow/records'
import { throwRefusal, type SignedCall, timeWithSlashes } from '../../action'
import { performOnce } from '../../company/receipts'
import type { Store } from '../../store/store'
import { assignTasks } from '../tasks'
import { type ApprovalFlow, findApprovalFlow, approvalFlows, ApprovalFlowStatus } from './flows'
import { type DocumentKind, findDocumentKind } from './kinds'
import {
  notifyNextApprover,
  APPROVAL_MESSAGE,
  passApprovalTurn,
  addToApprovalLog,
  readApprovalRoutePerson,
  requireProjectRow,
  requireDocumentRow,
  submitForApproval,
} from './turns'

const { DRAFT, ON_SITE } = APPROVAL_DOCUMENT_STATUS

const current = (store: Store, FlowID: string) =>
  store.table(approvalFlows).get(FlowID) ?? throwRefusal('审批流程不存在')

interface Decision {
  FlowID: string
  Status: number | string
  Desciption: string | null
  NodeID?: string
}

function approve(call: SignedCall, kind: DocumentKind, flow: ApprovalFlow, opinion: string): void {
  const { store } = call
  const { Status } = requireDocumentRow(store, kind, flow.BusinessTableID)
  const isOffice = flow.place >= flow.nodes.length
  const place = Math.min(flow.place + 1, flow.nodes.length)
  const next = isOffice ? kind.nextOfficeStatus[Status]! : place < flow.nodes.length ? ON_SITE : kind.statusAfterSite
  const moved = passApprovalTurn(
    store,
    kind,
    addToApprovalLog(call, flow, APPROVAL_STEP.APPROVED, opinion),
    place,
    next,
  )
  const hasEnded = moved.Status === ApprovalFlowStatus.ended
  notifyNextApprover(store, kind, moved, hasEnded ? '审批已通过' : '有单据待您审批', APPROVAL_MESSAGE.WAITING)
  // Calls `onApproved` last: the notification above closes all open to-dos of the document, and would close new ones,
  // too.
  if (hasEnded) kind.onApproved?.(store, requireDocumentRow(store, kind, flow.BusinessTableID))
}

function sendBack(call: SignedCall, kind: DocumentKind, flow: ApprovalFlow, opinion: string, NodeID?: string): void {
  const place = flow.nodes.findIndex((node) => node.NodeID === NodeID)
  if (place < 0 || place >= flow.place) throwRefusal('只能驳回给之前的审批人员')
  const moved = passApprovalTurn(
    call.store,
    kind,
    addToApprovalLog(call, flow, APPROVAL_STEP.REJECTED, opinion),
    place,
    place ? ON_SITE : kind.returnedStatus,
  )
  notifyNextApprover(call.store, kind, moved, '单据被驳回', APPROVAL_MESSAGE.SENT_BACK)
}

/**
 * The person whose turn it is approves the document or sends it back. Its author submits it again after it was sent
 * back to him.
 */
export function decideApproval(call: SignedCall<Decision>): void {
  const {
    content: { FlowID, Status, Desciption, NodeID },
    store,
    asker,
  } = call
  const flow = current(store, FlowID)
  const kind = findDocumentKind(flow.BusinessType)
  const opinion = Desciption ?? ''
  const action = Number(Status)
  const { Status: before } = requireDocumentRow(store, kind, flow.BusinessTableID)
  performOnce(
    call,
    `decision ${FlowID}`,
    () => {
      if (flow.Status !== ApprovalFlowStatus.running || flow.CurrentAccountID !== asker.account.ID)
        throwRefusal('当前不是您的审批环节，请刷新')
      const isAuthor = flow.place === 0
      if (action === APPROVAL_STEP.STARTED && isAuthor) submitForApproval(call, kind, flow, opinion)
      else if (action === APPROVAL_STEP.APPROVED && !isAuthor) approve(call, kind, flow, opinion)
      else if (action === APPROVAL_STEP.REJECTED && !isAuthor) sendBack(call, kind, flow, opinion, NodeID)
      else throwRefusal('当前环节不支持此操作')
      return { place: flow.place, since: flow.since, steps: flow.log.length, action: Number(action), before }
    },
    {
      describeLaterStep({ steps, action: first }, hasChanged) {
        if (first !== action && flow.Status === ApprovalFlowStatus.ended) return '单据审批已结束'
        const isHisAgain = flow.Status === ApprovalFlowStatus.running && flow.CurrentAccountID === asker.account.ID
        return (hasChanged || isHisAgain) && flow.log.length !== steps + 1 && '其他人已处理此单据'
      },
      // A repeated request with changed content replaces the first decision: another opinion, another result, or
      // another person to whom the document goes back.
      correct(first) {
        const { place, since, steps } = first
        const log = flow.log.slice(0, steps)
        if (first.action === action && action !== APPROVAL_STEP.REJECTED) {
          return void store
            .table(approvalFlows)
            .update(FlowID, { log: [...log, { ...flow.log[steps]!, Desciption: opinion }] })
        }
        store.whole.table(kind.table).update(flow.BusinessTableID, { Status: first.before })
        if (action === APPROVAL_STEP.REJECTED) sendBack(call, kind, { ...flow, place, since, log }, opinion, NodeID)
        else approve(call, kind, { ...flow, place, since, log }, opinion)
        return { ...first, action: Number(action) }
      },
    },
  )
}

/** The author takes a submitted document back as a draft. Phones offer this only until the first approver has acted. */
export function withdrawDocumentFromApproval(call: SignedCall, id: string): void {
  const { store, asker } = call
  const flow = findApprovalFlow(store, id) ?? throwRefusal('审批流程不存在')
  if (flow.CreaterID !== asker.account.ID) throwRefusal('只有发起人可以撤回')
  // Taking a document back twice is no error: the phone may repeat a request whose response was lost.
  if (flow.Status === ApprovalFlowStatus.draft) return
  const kind = findDocumentKind(flow.BusinessType)
  const row = requireDocumentRow(store, kind, id)
  const time = timeWithSlashes()
  store.whole.table(kind.table).update(id, { Status: DRAFT })
  store.table(approvalFlows).update(flow.FlowID, {
    Status: ApprovalFlowStatus.draft,
    place: 0,
    CurrentAccountID: flow.CreaterID,
    since: time,
    UpdateTime: time,
    log: [],
  })
  assignTasks(store, {
    module: kind.module,
    record: id,
    place: requireProjectRow(store, row.ProID),
    next: [],
    title: '单据已撤回',
    text: kind.nameOf(row),
    code: APPROVAL_MESSAGE.SENT_BACK,
  })
}

interface Replacement {
  FlowID: string
  NodeID: string
  AccountID: string
}

/** Replaces a person on the route of an approval. Phones offer this only for people who haven't decided yet. */
export function replaceApprover(call: SignedCall<Replacement>): void {
  const {
    content: { FlowID, NodeID, AccountID },
    store,
    asker,
  } = call
  const flow = current(store, FlowID)
  if (flow.CreaterID !== asker.account.ID && asker.account.AccountLevelEnum !== 255)
    throwRefusal('只有发起人可以更换责任人')
  const place = flow.nodes.findIndex((node) => node.NodeID === NodeID)
  if (place < 0) throwRefusal('审批节点不存在')
  // Replacing a person twice is no error: the phone may repeat a request whose response was lost.
  if (flow.nodes[place]!.AccountID === AccountID) return
  const nodes = flow.nodes.map((node, at) =>
    at === place ? { ...node, ...readApprovalRoutePerson(call, AccountID) } : node,
  )
  const hasTurn = place === flow.place
  const changedFlow = store
    .table(approvalFlows)
    .update(FlowID, { nodes, ...(hasTurn && { CurrentAccountID: AccountID }) })
  if (hasTurn)
    notifyNextApprover(
      store,
      findDocumentKind(flow.BusinessType),
      changedFlow,
      '有单据待您审批',
      APPROVAL_MESSAGE.WAITING,
    )
}
