import { randomUUID } from 'node:crypto'
import type { FileItem } from '../../../src/services/attachments'
import { DOCUMENT_STATUS, type WorkFlowModel } from '../../../src/services/workflow/records'
import { refuse, type SignedCall, slashTime } from '../../action'
import { once } from '../../company/receipts'
import { addFile, fileItems } from '../attachments'
import { flowOf, flows, FlowStatus, type StoredNode } from './flows'
import { kindOf } from './kinds'
import { personOf, submit } from './turns'

interface Sent {
  ID?: string | null
  IsDeleted?: number | boolean | null
}

/**
 * The stored list with the changes that a form sends: what it doesn't mention stays. When the form comes `again`, that is
 * what its first attempt has left, of which the phone never heard.
 */
function changed<Row extends { ID: string }, Item extends Sent>(
  stored: readonly Row[],
  sent: readonly Item[] = [],
  again: boolean,
  make: (item: Item, known?: Row) => Omit<Row, 'ID'>,
): Row[] {
  const known = new Map(stored.map((row) => [row.ID, row]))
  const mentioned = new Set(sent.map(({ ID }) => ID))
  const rows = sent
    .filter(({ IsDeleted }) => !IsDeleted)
    .map((item) => ({ ...make(item, known.get(item.ID!)), ID: known.has(item.ID!) ? item.ID! : randomUUID() }) as Row)
  return again ? rows : [...rows, ...stored.filter(({ ID }) => !mentioned.has(ID))]
}

function keepFiles(call: SignedCall, BusinessTableID: string, sent: readonly FileItem[] = [], again = false): void {
  const { store, asker } = call
  const table = store.table(fileItems)
  const mentioned = new Set(sent.map(({ ID }) => ID))
  const left = again
    ? table.where({ BusinessTableID, CreaterID: asker.account.ID }).filter(({ ID }) => !mentioned.has(ID))
    : []
  for (const { ID } of left) table.remove(ID)
  for (const item of sent) {
    const stored = item.ID ? table.get(item.ID) : undefined
    if (stored && stored.BusinessTableID !== BusinessTableID) refuse('附件不属于此单据')
    if (stored && item.IsDeleted) table.remove(stored.ID)
    if (stored || item.IsDeleted) continue
    addFile(call, BusinessTableID, item)
  }
}

/** The route of a draft is the one that was sent last. */
function routeOf(call: SignedCall, FlowID: string, sent: WorkFlowModel['WorkFlowNodeList'] = []): StoredNode[] {
  const nodes = sent
    .filter(({ IsDeleted, AccountID }) => !IsDeleted && AccountID)
    .map(({ NodeID, AccountID, ParameterExtID, ParameterExtName, Value }) => ({
      NodeID: NodeID ?? randomUUID(),
      FlowID,
      ...personOf(call, AccountID),
      ParameterExtID,
      ParameterExtName,
      Value,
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
  call: SignedCall,
  type: number,
  id: string,
  status: number,
  model: Partial<WorkFlowModel>,
  again = false,
): void {
  const { store, asker } = call
  const kind = kindOf(type)
  const known = flowOf(store, id)
  const hasRoute = Boolean(model.WorkFlowNodeList?.some(({ IsDeleted }) => !IsDeleted))
  // One that was submitted without its author's knowledge begins anew, with the route that he wants now.
  const isDraft = !known || known.Status === FlowStatus.draft || (again && hasRoute && isStillHis(call, id))
  if (!isDraft && hasRoute && !again) refuse('提交后不能更改审批人员')
  const FlowID = known?.FlowID ?? randomUUID()
  const time = slashTime()
  const flow = store.table(flows).put({
    ...(known ?? {
      FlowID,
      BusinessTableID: id,
      BusinessType: type,
      Status: FlowStatus.draft,
      CreaterID: asker.account.ID,
      CurrentAccountID: asker.account.ID,
      place: 0,
      since: time,
      log: [],
    }),
    UpdateTime: time,
    ...(isDraft && { Status: FlowStatus.draft, place: 0, log: [] }),
    nodes: isDraft ? routeOf(call, FlowID, model.WorkFlowNodeList) : known.nodes,
    copied: changed(known?.copied ?? [], model.RtAccountList, again, ({ AccountID, Number }, stored) => {
      const { AccountName } = personOf(call, AccountID)
      return { AccountID, AccountName, Number: Number ?? stored?.Number ?? 0 }
    }),
    images: changed(known?.images ?? [], model.ImageList, again, ({ FileUrl, Label, Number }, stored) => ({
      FileUrl,
      Label: Label ?? '',
      Number: Number ?? stored?.Number ?? 0,
    })),
  })
  keepFiles(call, id, model.FileItemList, again)
  store.table(kind.table).update(id, { UpdateTime: time })
  if (isDraft && status !== DOCUMENT_STATUS.DRAFT) submit(call, kind, flow)
}

/** Whether nobody but its author has acted on a document, at least since the given step. */
export function isStillHis({ store, asker }: SignedCall, id: string, since = 0): boolean {
  const flow = flowOf(store, id)
  return Boolean(flow) && flow!.log.slice(since).every(({ AccountID }) => AccountID === asker.account.ID)
}

/** It was sent back to its author, who may change it and start its approval anew. */
function isBack({ store, asker }: SignedCall, id: string): boolean {
  const flow = flowOf(store, id)
  return flow?.Status === FlowStatus.running && flow.place === 0 && flow.CurrentAccountID === asker.account.ID
}

interface Kept {
  id: string
  /** How many steps its approval had then. */
  steps: number
}

/**
 * Keeps a document with `keep`, also when it comes again since its phone got no answer: with what its author has changed
 * meanwhile, as long as nobody else has acted on it, or once it has come back to him. Otherwise, and where a submitted
 * document should be a draft again, he has to know that his changes don't count.
 */
export function saveDocument<Content>(
  call: SignedCall<Content>,
  kind: string,
  known: string | undefined,
  status: unknown,
  keep: (id?: string, again?: boolean) => string,
): string {
  const { store } = call
  const kept = (id: string): Kept => ({ id, steps: flowOf(store, id)?.log.length ?? 0 })
  return once(call, `save ${kind} ${known ?? ''}`, () => kept(keep(known)), {
    since({ id, steps }, hasChanged) {
      const isSubmitted = (flowOf(store, id)?.Status ?? FlowStatus.draft) !== FlowStatus.draft
      if (hasChanged && isSubmitted && Number(status) === DOCUMENT_STATUS.DRAFT) refuse('单据已经提交，不能再存为草稿')
      return hasChanged && !isStillHis(call, id, steps) && !isBack(call, id) && '审批人已处理此单据'
    },
    correct: ({ id }) => void keep(id, true),
  }).id
}

/** Whoever may change the content of a document: its author, while it is a draft or back with him. */
export function checkAuthor(call: SignedCall, id: string): void {
  const flow = flowOf(call.store, id)
  if (!flow) return
  if (flow.CreaterID !== call.asker.account.ID) refuse('只有发起人可以修改')
  if (flow.Status !== FlowStatus.draft && !isBack(call, id)) refuse('审批中的单据不能修改')
}
