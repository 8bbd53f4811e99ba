import { randomUUID } from 'node:crypto'
import type { FileItem } from '../../../src/services/attachments'
import { DOCUMENT_STATUS, FLOW_ACTION, type WorkFlowModel } from '../../../src/services/workflow/records'
import { refuse, type SignedCall, slashTime } from '../../action'
import { once } from '../../company/receipts'
import { accounts, memberships, organisations, projects, zeroId } from '../../company/records'
import type { Store } from '../../store/store'
import { fileItems } from '../attachments'
import { handOn, sendMessage } from '../tasks'
import { daysOver, type Flow, flowOf, flows, FlowStatus, limitOf, StepStatus, type StoredNode } from './flows'
import { type DocumentKind, type DocumentRow, kindOf } from './kinds'

const MESSAGE = { WAITING: 12, SENT_BACK: 13, APPROVED: 14, COPIED: 17 } as const
const { DRAFT, ON_SITE } = DOCUMENT_STATUS

/** Somebody of the group, or of a firm that works for it. */
function personOf({ store, asker }: SignedCall, AccountID: string) {
  const account = store.whole.table(accounts).get(AccountID)
  const [place] = store.whole.table(memberships).where({ AccountID, TopOrgID: asker.organisation.TopOrgID })
  if (!account || !place) return refuse('所选人员不存在')
  return {
    AccountID, AccountName: account.UserName, OrgName: store.whole.table(organisations).get(place.OrgID)?.name ?? '',
  }
}

/** The owner's office decides last: somebody who had no say on the route. */
function officeOf(store: Store, ProID: string, nodes: readonly StoredNode[]): string {
  const TopOrgID = store.whole.table(projects).get(ProID)?.TopOrgID
  const known = new Set(nodes.map(({ AccountID }) => AccountID))
  const people = store.whole.table(memberships).where({ TopOrgID }).filter(({ AccountID }) => !known.has(AccountID))
  const somebody = people.find(({ role }) => role === 'groupManager') ?? people.find(({ role }) => role === 'regionManager')
  return somebody?.AccountID ?? refuse('甲方没有可审批的人员')
}

const placeOf = (store: Store, ProID: string) => store.whole.table(projects).get(ProID) ?? refuse('项目不存在')

/** Tells whoever has the turn now. */
function announce(store: Store, kind: DocumentKind, flow: Flow, title: string, code: number): void {
  const row = store.whole.table(kind.table).get(flow.BusinessTableID)!
  const step = {
    module: kind.module, record: flow.BusinessTableID, place: placeOf(store, row.ProID), title, text: kind.nameOf(row),
    type: kind.type,
  }
  handOn(store, { ...step, code, next: flow.CurrentAccountID ? [flow.CurrentAccountID] : [] })
  if (flow.Status !== FlowStatus.ended) return
  for (const AccountID of new Set([flow.CreaterID, ...flow.copied.map(each => each.AccountID)])) {
    sendMessage(store, AccountID, { ...step, code: MESSAGE.APPROVED, next: [] })
  }
}

const current = (store: Store, FlowID: string) => store.table(flows).get(FlowID) ?? refuse('审批流程不存在')

/** Where the turn goes next, and the status that the document has then. */
function move(store: Store, kind: DocumentKind, flow: Flow, place: number, Status: number): Flow {
  const { nodes, BusinessTableID } = flow
  const hasEnded = place >= nodes.length && kind.office[Status] === undefined
  const turn = hasEnded ? '' : nodes[place]?.AccountID ?? officeOf(store, rowOf(store, kind, BusinessTableID).ProID, nodes)
  const time = slashTime()
  store.whole.table(kind.table).update(BusinessTableID, { Status })
  return store.table(flows).update(flow.FlowID, {
    place, CurrentAccountID: turn, since: time, UpdateTime: time, Status: hasEnded ? FlowStatus.ended : FlowStatus.running,
  })
}

const rowOf = (store: Store, { table }: DocumentKind, id: string): DocumentRow =>
  store.whole.table(table).get(id) ?? refuse('单据不存在')

/** What the asker did with the document, in the order in which it happened. */
function note({ store, asker }: SignedCall, flow: Flow, Status: number, opinion: string): Flow {
  const { ID: AccountID, UserName: AccountName } = asker.account
  const NodeID = flow.nodes[flow.place]?.NodeID ?? zeroId
  const step = {
    NodeID, AccountID, AccountName, OrgName: asker.organisation.name, LogTime: slashTime(), Desciption: opinion, Status,
    WorkDay: Status === StepStatus.started ? 0 : daysOver(flow.since, limitOf(store)),
  }
  return store.table(flows).update(flow.FlowID, { log: [...flow.log, step] })
}

function submit(call: SignedCall, kind: DocumentKind, flow: Flow, opinion = ''): void {
  if (flow.nodes.length < 2) refuse('至少添加一位现场确认人员')
  const sent = move(call.store, kind, note(call, flow, StepStatus.started, opinion), 1, ON_SITE)
  announce(call.store, kind, sent, `${kind.nameOf(rowOf(call.store, kind, flow.BusinessTableID))}待审批`, MESSAGE.WAITING)
  for (const { AccountID } of sent.copied) {
    const row = rowOf(call.store, kind, sent.BusinessTableID)
    sendMessage(call.store, AccountID, {
      module: kind.module, record: sent.BusinessTableID, place: placeOf(call.store, row.ProID), next: [],
      title: '抄送给您', text: kind.nameOf(row), type: kind.type, code: MESSAGE.COPIED,
    })
  }
}

interface Sent {
  ID?: string | null
  IsDeleted?: number | boolean | null
}

/**
 * The stored list with the changes that a form sends: what it doesn't mention stays. When the form comes `again`, that is
 * what its first attempt has left, of which the phone never heard.
 */
function changed<Row extends { ID: string }, Item extends Sent>(
  stored: readonly Row[], sent: readonly Item[] = [], again: boolean, make: (item: Item, known?: Row) => Omit<Row, 'ID'>,
): Row[] {
  const known = new Map(stored.map(row => [row.ID, row]))
  const mentioned = new Set(sent.map(({ ID }) => ID))
  const rows = sent.filter(({ IsDeleted }) => !IsDeleted)
    .map(item => ({ ...make(item, known.get(item.ID!)), ID: known.has(item.ID!) ? item.ID! : randomUUID() }) as Row)
  return again ? rows : [...rows, ...stored.filter(({ ID }) => !mentioned.has(ID))]
}

function keepFiles({ store, asker }: SignedCall, BusinessTableID: string, sent: readonly FileItem[] = [], again = false): void {
  const table = store.table(fileItems)
  const mentioned = new Set(sent.map(({ ID }) => ID))
  const left = again ? table.where({ BusinessTableID, CreaterID: asker.account.ID }).filter(({ ID }) => !mentioned.has(ID)) : []
  for (const { ID } of left) table.remove(ID)
  for (const item of sent) {
    const stored = item.ID ? table.get(item.ID) : undefined
    if (stored && stored.BusinessTableID !== BusinessTableID) refuse('附件不属于此单据')
    if (stored && item.IsDeleted) table.remove(stored.ID)
    if (stored || item.IsDeleted) continue
    const { ID: CreaterID, UserName: CreaterName } = asker.account
    table.put({
      ...item, ID: randomUUID(), BusinessTableID, CreaterID, CreaterName, CreateTime: slashTime(), IsDeleted: 0,
    })
  }
}

/** The route of a draft is the one that was sent last. */
function routeOf(call: SignedCall, FlowID: string, sent: WorkFlowModel['WorkFlowNodeList'] = []): StoredNode[] {
  const nodes = sent.filter(({ IsDeleted, AccountID }) => !IsDeleted && AccountID).map(
    ({ NodeID, AccountID, ParameterExtID, ParameterExtName, Value }) => ({
      NodeID: NodeID ?? randomUUID(), FlowID, ...personOf(call, AccountID), ParameterExtID, ParameterExtName, Value,
    }))
  const { ID } = call.asker.account
  if (nodes[0]?.AccountID !== ID) refuse('发起人必须是您本人')
  if (new Set(nodes.map(({ AccountID }) => AccountID)).size < nodes.length) refuse('同一人员不能重复审批')
  return nodes
}

/**
 * Keeps what a form sends of the approval of a document whose row is already stored. A draft can be submitted with it;
 * once submitted, a document keeps its route, and whoever started it can only change it while it is back with him.
 */
export function saveFlow(
  call: SignedCall, type: number, id: string, status: number, model: Partial<WorkFlowModel>, again = false,
): void {
  const { store, asker } = call
  const kind = kindOf(type)
  const known = flowOf(store, id)
  const isDraft = !known || known.Status === FlowStatus.draft
  if (!isDraft && !again && model.WorkFlowNodeList?.some(({ IsDeleted }) => !IsDeleted)) refuse('提交后不能更改审批人员')
  const FlowID = known?.FlowID ?? randomUUID()
  const time = slashTime()
  const flow = store.table(flows).put({
    ...known ?? {
      FlowID, BusinessTableID: id, BusinessType: type, Status: FlowStatus.draft, CreaterID: asker.account.ID,
      CurrentAccountID: asker.account.ID, place: 0, since: time, log: [],
    },
    UpdateTime: time,
    nodes: isDraft ? routeOf(call, FlowID, model.WorkFlowNodeList) : known.nodes,
    copied: changed(known?.copied ?? [], model.RtAccountList, again, ({ AccountID, Number }, stored) => {
      const { AccountName } = personOf(call, AccountID)
      return { AccountID, AccountName, Number: Number ?? stored?.Number ?? 0 }
    }),
    images: changed(known?.images ?? [], model.ImageList, again, ({ FileUrl, Label, Number }, stored) =>
      ({ FileUrl, Label: Label ?? '', Number: Number ?? stored?.Number ?? 0 })),
  })
  keepFiles(call, id, model.FileItemList, again)
  if (isDraft && status !== DRAFT) submit(call, kind, flow)
}

/** Whether nobody but its author has acted on a document since it was sent; a record that comes again may then change it. */
export function isStillHis({ store, asker }: SignedCall, id: string): boolean {
  const flow = flowOf(store, id)
  return Boolean(flow) && flow!.log.every(({ AccountID }) => AccountID === asker.account.ID)
}

/** Whoever may change the content of a document: its author, while it is a draft or back with him. */
export function checkAuthor({ store, asker }: SignedCall, id: string): void {
  const flow = flowOf(store, id)
  if (!flow) return
  if (flow.CreaterID !== asker.account.ID) refuse('只有发起人可以修改')
  if (flow.Status !== FlowStatus.draft && (flow.place !== 0 || flow.CurrentAccountID !== asker.account.ID)) {
    refuse('审批中的单据不能修改')
  }
}

interface Decision {
  FlowID: string
  /** As a number, or its text. */
  Status: number | string
  Desciption: string | null
  NodeID?: string
}

function approve(call: SignedCall, kind: DocumentKind, flow: Flow, opinion: string): void {
  const { store } = call
  const { Status } = rowOf(store, kind, flow.BusinessTableID)
  const isOffice = flow.place >= flow.nodes.length
  const place = Math.min(flow.place + 1, flow.nodes.length)
  const next = isOffice ? kind.office[Status]! : place < flow.nodes.length ? ON_SITE : kind.afterSite
  const moved = move(store, kind, note(call, flow, StepStatus.approved, opinion), place, next)
  const hasEnded = moved.Status === FlowStatus.ended
  announce(store, kind, moved, hasEnded ? '审批已通过' : '有单据待您审批', MESSAGE.WAITING)
  // Whatever it asks of people comes after the end of the approval, which closes all that was open.
  if (hasEnded) kind.approved?.(store, rowOf(store, kind, flow.BusinessTableID))
}

function sendBack(call: SignedCall, kind: DocumentKind, flow: Flow, opinion: string, NodeID?: string): void {
  const place = flow.nodes.findIndex(node => node.NodeID === NodeID)
  if (place < 0 || place >= flow.place) refuse('只能驳回给之前的审批人员')
  const moved = move(call.store, kind, note(call, flow, StepStatus.refused, opinion), place, place ? ON_SITE : kind.returned)
  announce(call.store, kind, moved, '单据被驳回', MESSAGE.SENT_BACK)
}

/** Whoever has the turn agrees, sends the document back, or starts its approval anew. */
export function decide(call: SignedCall<Decision>): void {
  const { content: { FlowID, Status, Desciption, NodeID }, store, asker } = call
  once(call, 'decide', undefined, () => {
    const flow = current(store, FlowID)
    const kind = kindOf(flow.BusinessType)
    if (flow.Status !== FlowStatus.running || flow.CurrentAccountID !== asker.account.ID) refuse('当前不是您的审批环节，请刷新')
    const isAuthor = flow.place === 0
    const opinion = Desciption ?? ''
    const action = Number(Status)
    if (action === FLOW_ACTION.RELAUNCH && isAuthor) submit(call, kind, flow, opinion)
    else if (action === FLOW_ACTION.APPROVE && !isAuthor) approve(call, kind, flow, opinion)
    else if (action === FLOW_ACTION.REJECT && !isAuthor) sendBack(call, kind, flow, opinion, NodeID)
    else refuse('当前环节不支持此操作')
  })
}

/** Whoever has sent a document takes it back, as long as nobody else has acted on it: it is his draft again. */
export function revoke(call: SignedCall, id: string): void {
  const { store, asker } = call
  const flow = flowOf(store, id) ?? refuse('审批流程不存在')
  if (flow.CreaterID !== asker.account.ID) refuse('只有发起人可以撤回')
  // The answer to the same request may have been lost.
  if (flow.Status === FlowStatus.draft) return
  if (flow.Status !== FlowStatus.running || !isStillHis(call, id)) refuse('现场确认人员已处理，不能撤回')
  const kind = kindOf(flow.BusinessType)
  const row = rowOf(store, kind, id)
  const time = slashTime()
  store.whole.table(kind.table).update(id, { Status: DRAFT })
  store.table(flows).update(flow.FlowID, {
    Status: FlowStatus.draft, place: 0, CurrentAccountID: flow.CreaterID, since: time, UpdateTime: time, log: [],
  })
  handOn(store, {
    module: kind.module, record: id, place: placeOf(store, row.ProID), next: [], title: '单据已撤回', text: kind.nameOf(row),
    code: MESSAGE.SENT_BACK,
  })
}

interface Replacement {
  FlowID: string
  NodeID: string
  AccountID: string
}

/** Whoever started a running approval may put others in the place of people who haven't decided yet. */
export function replacePerson(call: SignedCall<Replacement>): void {
  const { content: { FlowID, NodeID, AccountID }, store, asker } = call
  const flow = current(store, FlowID)
  if (flow.Status !== FlowStatus.running) refuse('审批已结束')
  if (flow.CreaterID !== asker.account.ID && asker.account.AccountLevelEnum !== 255) refuse('只有发起人可以更换责任人')
  const place = flow.nodes.findIndex(node => node.NodeID === NodeID)
  if (place < 0) refuse('审批节点不存在')
  if (place < Math.max(flow.place, 1)) refuse('此节点已审批')
  if (flow.nodes.some(node => node.AccountID === AccountID)) refuse('此人已在审批流程中')
  const nodes = flow.nodes.map((node, at) => (at === place ? { ...node, ...personOf(call, AccountID) } : node))
  const hasTurn = place === flow.place
  const changedFlow = store.table(flows).update(FlowID, { nodes, ...(hasTurn && { CurrentAccountID: AccountID }) })
  if (hasTurn) announce(store, kindOf(flow.BusinessType), changedFlow, '有单据待您审批', MESSAGE.WAITING)
}
