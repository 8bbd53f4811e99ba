import { randomUUID } from 'node:crypto'
import type { FileItem } from '../../../src/services/attachments'
import { APPROVAL_DOCUMENT_STATUS, type WorkFlowModel } from '../../../src/services/workflow/records'
import { throwRefusal, type SignedCall, timeWithSlashes } from '../../action'
import { performOnce } from '../../company/receipts'
import { addAttachment, documentAttachments } from '../attachments'
import { findApprovalFlow, approvalFlows, ApprovalFlowStatus, type StoredNode } from './flows'
import { findDocumentKind } from './kinds'
import { readApprovalRoutePerson, submitForApproval } from './turns'

interface Sent {
  ID?: string | null
  IsDeleted?: number | boolean | null
}

/**
 * Merges the entries of a form into the stored ones. Stored entries that the form lacks stay. In a repeated request
 * (`again`) they are removed, since its first attempt may have added them.
 */
function changed<Row extends { ID: string }, Item extends Sent>(
  stored: readonly Row[],
  items: readonly Item[] = [],
  again: boolean,
  make: (item: Item, storedRow?: Row) => Omit<Row, 'ID'>,
): Row[] {
  const storedById = new Map(stored.map((row) => [row.ID, row]))
  const mentioned = new Set(items.map(({ ID }) => ID))
  const rows = items
    .filter(({ IsDeleted }) => !IsDeleted)
    .map(
      (item) =>
        ({ ...make(item, storedById.get(item.ID!)), ID: storedById.has(item.ID!) ? item.ID! : randomUUID() }) as Row,
    )
  return again ? rows : [...rows, ...stored.filter(({ ID }) => !mentioned.has(ID))]
}

function keepFiles(call: SignedCall, BusinessTableID: string, files: readonly FileItem[] = [], again = false): void {
  const { store, asker } = call
  const table = store.table(documentAttachments)
  const mentioned = new Set(files.map(({ ID }) => ID))
  const left = again
    ? table.where({ BusinessTableID, CreaterID: asker.account.ID }).filter(({ ID }) => !mentioned.has(ID))
    : []
  for (const { ID } of left) table.remove(ID)
  for (const item of files) {
    const stored = item.ID ? table.get(item.ID) : undefined
    if (stored && stored.BusinessTableID !== BusinessTableID) throwRefusal('附件不属于此单据')
    if (stored && item.IsDeleted) table.remove(stored.ID)
    if (stored || item.IsDeleted) continue
    addAttachment(call, BusinessTableID, item)
  }
}

/**
 * Checks the approval route that a form sends, and adds the names of its people. Entries of the route `stored` that the
 * form lacks stay, after the others.
 */
function routeOf(
  call: SignedCall,
  FlowID: string,
  stored: readonly StoredNode[],
  sentNodes: WorkFlowModel['WorkFlowNodeList'] = [],
): StoredNode[] {
  const current = sentNodes
    .filter(({ IsDeleted, AccountID }) => !IsDeleted && AccountID)
    .map(({ NodeID, AccountID, ParameterExtID, ParameterExtName, Value }) => ({
      NodeID: NodeID ?? randomUUID(),
      FlowID,
      ...readApprovalRoutePerson(call, AccountID),
      ParameterExtID,
      ParameterExtName,
      Value,
    }))
  const nodes = [...current, ...stored.filter(({ NodeID }) => !sentNodes.some((node) => node.NodeID === NodeID))]
  const { ID } = call.asker.account
  if (nodes[0]?.AccountID !== ID) throwRefusal('发起人必须是您本人')
  return nodes
}

/**
 * Saves the route, copies, pictures and attachments that a form sends for a stored document. Submits a draft unless
 * `status` is that of a draft.
 */
export function saveApprovalFlow(
  call: SignedCall,
  type: number,
  id: string,
  status: number,
  model: Partial<WorkFlowModel>,
  again = false,
): void {
  const { store, asker } = call
  const kind = findDocumentKind(type)
  const storedFlow = findApprovalFlow(store, id)
  const hasRoute = Boolean(model.WorkFlowNodeList?.some(({ IsDeleted }) => !IsDeleted))
  // If a form is sent again because its response was lost, its first attempt may have submitted the document. The
  // approval then starts anew with the new route, unless another person has acted already.
  const isDraft =
    !storedFlow || storedFlow.Status === ApprovalFlowStatus.draft || (again && hasRoute && hasOnlyAskerActed(call, id))
  if (!isDraft && hasRoute && !again) throwRefusal('提交后不能更改审批人员')
  const FlowID = storedFlow?.FlowID ?? randomUUID()
  const time = timeWithSlashes()
  const flow = store.table(approvalFlows).put({
    ...(storedFlow ?? {
      FlowID,
      BusinessTableID: id,
      BusinessType: type,
      Status: ApprovalFlowStatus.draft,
      CreaterID: asker.account.ID,
      CurrentAccountID: asker.account.ID,
      place: 0,
      since: time,
      log: [],
    }),
    UpdateTime: time,
    ...(isDraft && { Status: ApprovalFlowStatus.draft, place: 0, log: [] }),
    nodes: isDraft
      ? routeOf(call, FlowID, again || !storedFlow ? [] : storedFlow.nodes, model.WorkFlowNodeList)
      : storedFlow.nodes,
    copied: changed(storedFlow?.copied ?? [], model.RtAccountList, again, ({ AccountID, Number }, stored) => {
      const { AccountName } = readApprovalRoutePerson(call, AccountID)
      return { AccountID, AccountName, Number: Number ?? stored?.Number ?? 0 }
    }),
    images: changed(storedFlow?.images ?? [], model.ImageList, again, ({ FileUrl, Label, Number }, stored) => ({
      FileUrl,
      Label: Label ?? '',
      Number: Number ?? stored?.Number ?? 0,
    })),
  })
  keepFiles(call, id, model.FileItemList, again)
  store.table(kind.table).update(id, { UpdateTime: time })
  if (isDraft && status !== APPROVAL_DOCUMENT_STATUS.DRAFT) submitForApproval(call, kind, flow)
}

/** Whether only the asker has acted on the document, from the step with the index `since` on. */
function hasOnlyAskerActed({ store, asker }: SignedCall, id: string, since = 0): boolean {
  const flow = findApprovalFlow(store, id)
  return Boolean(flow) && flow!.log.slice(since).every(({ AccountID }) => AccountID === asker.account.ID)
}

/** Whether the document was sent back to the asker, who may then change it and submit it again. */
function isBack({ store, asker }: SignedCall, id: string): boolean {
  const flow = findApprovalFlow(store, id)
  return flow?.Status === ApprovalFlowStatus.running && flow.place === 0 && flow.CurrentAccountID === asker.account.ID
}

interface Kept {
  id: string
  /** Number of steps in the approval's log when the document was saved. */
  steps: number
}

/**
 * Saves a document with `keep`. If a phone repeats the request with changed content, saves the new content. Refuses
 * that if another person has acted on the document without sending it back, or if a submitted document would become a
 * draft.
 */
export function saveApprovalDocument<Content>(
  call: SignedCall<Content>,
  kind: string,
  documentID: string | undefined,
  status: unknown,
  keep: (id?: string, again?: boolean) => string,
): string {
  const { store } = call
  const kept = (id: string): Kept => ({ id, steps: findApprovalFlow(store, id)?.log.length ?? 0 })
  return performOnce(call, `save ${kind} ${documentID ?? ''}`, () => kept(keep(documentID)), {
    describeLaterStep({ id, steps }, hasChanged) {
      const isSubmitted = (findApprovalFlow(store, id)?.Status ?? ApprovalFlowStatus.draft) !== ApprovalFlowStatus.draft
      if (hasChanged && isSubmitted && Number(status) === APPROVAL_DOCUMENT_STATUS.DRAFT)
        throwRefusal('单据已经提交，不能再存为草稿')
      return hasChanged && !hasOnlyAskerActed(call, id, steps) && !isBack(call, id) && '审批人已处理此单据'
    },
    correct: ({ id }) => void keep(id, true),
  }).id
}

/** Throws unless the asker may change the document: as its author, while it is a draft or was sent back to him. */
export function requireEditableByAsker(call: SignedCall, id: string): void {
  const flow = findApprovalFlow(call.store, id)
  if (!flow) return
  if (flow.CreaterID !== call.asker.account.ID) throwRefusal('只有发起人可以修改')
  if (flow.Status !== ApprovalFlowStatus.draft && !isBack(call, id)) throwRefusal('审批中的单据不能修改')
}
