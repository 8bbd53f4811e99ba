import { APPROVAL_STEP } from '../../../src/services/workflow/records'
import { memberships, organisations, projects, sampleId } from '../../company/records'
import { sampleDocumentAddress } from '../../drawings/documents'
import type { Store } from '../../store/store'
import type { TableDefinition } from '../../store/table'
import { DAY, timeWithSlashes } from '../../times'
import { approvalFlows, ApprovalFlowStatus, type StoredNode } from '../../work/workflow/flows'
import type { DeclaredRow } from '../../work/workflow/declared'
import { findDocumentKind } from '../../work/workflow/kinds'
import { documentAttachments } from '../../work/attachments'
import { assignTasks } from '../../work/tasks'
import type { Person } from './sites'

interface Approval {
  type: number
  id: string
  /** The author of the document, then the approvers in their order. */
  people: readonly Person[]
  /** The document's status, which decides how far the approval has come. */
  Status: number
  /** While the approval is on site (status 2): the index of the current approver in `people`. */
  place?: number
  /** Days since the document reached its present state. */
  days: number
  copied?: readonly Person[]
  /** The roles of the approvers, if the settings define some. */
  roles?: readonly Pick<StoredNode, 'ParameterExtID' | 'ParameterExtName' | 'Value'>[]
  images?: readonly string[]
}

/**
 * In days. In an approval that ended longer ago than this, the first approver took so long: two days more than allowed.
 */
const LATE = 5

const OPINIONS = ['现场情况属实，同意', '工程量已核对，同意', '同意']

const groupManagerOf = (store: Store, ProID: string) =>
  store.table(memberships).where({ TopOrgID: store.table(projects).get(ProID)?.TopOrgID, role: 'groupManager' })[0]

interface Attached {
  /** The category of the attachment, from the settings. */
  FileItemID: string
  FileItemName: string
  /** The title in the sample document. It is also the file name, unless `name` is given. */
  text: string
  name?: string
}

export function attachFile(
  store: Store,
  BusinessTableID: string,
  { ID: CreaterID, UserName: CreaterName }: Person,
  CreateTime: string,
  { text, name = text, ...entry }: Attached,
) {
  store.table(documentAttachments).put({
    ID: sampleId(`file ${BusinessTableID}`),
    BusinessTableID,
    ...entry,
    FileUrl: sampleDocumentAddress(text, 'pdf'),
    FileName: `${name}.pdf`,
    FileSize: 48_000,
    Number: 0,
    CreaterID,
    CreaterName,
    CreateTime,
    IsDeleted: 0,
  })
}

/**
 * Adds the approval of a stored document, with the steps that its status requires, and the current approver's to-do.
 */
export function addApproval(
  store: Store,
  { type, id, people, Status, place = 1, days, copied = [], images = [], roles = [] }: Approval,
) {
  const kind = findDocumentKind(type)
  const row = store.table(kind.table).get(id)!
  const FlowID = sampleId(`approval ${id}`)
  const nodes = people.map(({ ID, UserName, OrgID, OrgName }, index) => ({
    NodeID: sampleId(`node ${id} ${index}`),
    FlowID,
    AccountID: ID,
    AccountName: UserName,
    OrgName: OrgName || store.table(organisations).get(OrgID)?.name || '',
    ...roles[index - 1],
  }))
  const isDraft = Status === 1
  const isBack = Status === kind.returnedStatus && Status !== 2
  const isOnSite = Status === 2
  const hasEnded = Status === 255 || (!isBack && !isOnSite && !isDraft && kind.nextOfficeStatus[Status] === undefined)
  const turn = isDraft || isBack ? 0 : isOnSite ? place : nodes.length
  const acted = isDraft ? 0 : isBack ? 2 : turn
  const since = Date.now() - days * DAY
  const isLate = hasEnded && days > LATE
  const log = nodes.slice(0, acted).map(({ NodeID, AccountID, AccountName, OrgName }, index) => ({
    NodeID,
    AccountID,
    AccountName,
    OrgName,
    WorkDay: index === 1 && isLate ? 2 : 0,
    LogTime: timeWithSlashes(since - (acted - 1 - index - (isLate && index ? LATE - 1 : 0)) * DAY),
    Desciption: index ? (isBack ? '工程量依据不足，请补充照片' : OPINIONS[index % OPINIONS.length]!) : '',
    Status: !index ? APPROVAL_STEP.STARTED : isBack ? APPROVAL_STEP.REJECTED : APPROVAL_STEP.APPROVED,
  }))
  const holder = hasEnded ? '' : (nodes[turn]?.AccountID ?? groupManagerOf(store, row.ProID)?.AccountID ?? '')
  store.table(approvalFlows).put({
    FlowID,
    BusinessTableID: id,
    BusinessType: type,
    CreaterID: people[0]!.ID,
    CurrentAccountID: holder,
    place: turn,
    Status: isDraft ? ApprovalFlowStatus.draft : hasEnded ? ApprovalFlowStatus.ended : ApprovalFlowStatus.running,
    since: timeWithSlashes(since),
    UpdateTime: timeWithSlashes(since),
    nodes,
    log,
    copied: copied.map(({ ID, UserName }, Number) => ({
      ID: sampleId(`copy ${id} ${Number}`),
      AccountID: ID,
      AccountName: UserName,
      Number,
    })),
    images: images.map((FileUrl, Number) => ({ ID: sampleId(`image ${id} ${Number}`), FileUrl, Label: '', Number })),
  })
  if (isDraft || hasEnded) return
  const project = store.table(projects).get(row.ProID)!
  assignTasks(store, {
    module: kind.module,
    record: id,
    place: project,
    next: [holder],
    title: '有单据待您审批',
    text: kind.nameOf(row),
    code: 12,
    type,
    time: since,
  })
}

/** Adds 20,000 copies of the first approved document, to measure the speed of the application. */
export function copyApproved<Row extends DeclaredRow>(store: Store, table: TableDefinition<Row>): void {
  const approved = store
    .table(table)
    .all()
    .find(({ Status }) => Status === 4)!
  const [flow] = store.table(approvalFlows).where({ BusinessTableID: String(approved[table.key]) })
  for (let number = 1; number <= 20_000; number++) {
    const id = sampleId(`many ${table.name} ${number}`)
    const time = timeWithSlashes(Date.now() - (30 + number / 50) * DAY)
    store.table(table).put({ ...approved, [table.key]: id, CreateTime: time, DeclareTime: time.slice(0, 10) })
    store.table(approvalFlows).put({ ...flow!, FlowID: sampleId(`approval ${id}`), BusinessTableID: id })
  }
}
