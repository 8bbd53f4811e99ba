import { randomUUID } from 'node:crypto'
import type {
  NodeDecision,
  NodePhoto,
  NodeRecording,
  NodeReport,
  PlanNode,
} from '../../src/services/progressPlans/records'
import {
  canExamine,
  canReport,
  COMPLETED_PLAN_NODE_STATUS,
  countPlanNodesByPunctuality,
  PLAN_NODE_REPORT_STATE,
  type NodePunctuality,
  planNodePunctuality,
  PLAN_NODE_REPORT_TYPE,
} from '../../src/services/progressPlans/rules'
import { timeWithDashes, parseTime, throwRefusal, type SignedCall, State } from '../action'
import { findPeople } from '../company/directory'
import { performOnce } from '../company/receipts'
import { projects } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { assignTasks, sendMessage, type WorkStep } from './tasks'

/** A node (milestone) in the progress plan of a building. */
export interface ScheduleItem extends PlanNode {
  BuildingID: string
  BuildingName: string
  /** IDs of the accounts that get messages about the node, joined with commas. */
  CcAccountStr: string
}

/** A report on a node, or the decision on such a report. */
export interface StoredNodeRecording extends NodeRecording {
  CreaterID: string
  images: NodePhoto[]
}

export const scheduleItems = defineTable<ScheduleItem>('scheduleItem', 'ScheduleItemID', { project: 'ProID' })
export const nodeRecordings = defineTable<StoredNodeRecording>('nodeRecording', 'ScheduleItemRecordingID', {
  by: 'ScheduleItemID',
  of: scheduleItems,
})

const { REPORTED, REJECTED, APPROVED } = PLAN_NODE_REPORT_STATE
const MESSAGE = { REPORT: 53, REVIEW: 54, NEWS: 59 } as const

export const getPlanNodePunctuality = (node: ScheduleItem): NodePunctuality =>
  planNodePunctuality(node, (time) => parseTime(time) ?? 0)
export const countNodesByPunctuality = (nodes: readonly ScheduleItem[]) =>
  countPlanNodesByPunctuality(nodes.map(getPlanNodePunctuality))

export const findNodeRecordings = (store: Store, ScheduleItemID: string) =>
  store.table(nodeRecordings).where({ ScheduleItemID })

const isPerson = (id: string | null | undefined): id is string => Boolean(id)

/** The people who have to act next, with the code and title of the message to them. */
function turnOf(node: ScheduleItem): [next: string[], code: number, title: string] {
  switch (node.AuditStatus) {
    case REPORTED:
      return [[node.ReviewerID].filter(isPerson), MESSAGE.REVIEW, '进度汇报待审核']
    case REJECTED:
      return [[node.PrincipalID], MESSAGE.REPORT, '进度汇报审核不通过']
    case APPROVED:
      return [[], MESSAGE.NEWS, '进度节点已完成']
    default:
      return [[node.PrincipalID], MESSAGE.REPORT, '进度节点待汇报']
  }
}

const describe = (store: Store, node: ScheduleItem) =>
  ({
    module: 21,
    record: node.ScheduleItemID,
    place: store.table(projects).get(node.ProID)!,
    text: `${node.BuildingName} ${node.NodeBreakdownName} ${node.ScheduleItemName}`,
  }) as const

/** Gives a to-do and a message to the person who has to act next on the node. */
export function assignPlanNodeTask(store: Store, node: ScheduleItem, time?: number): WorkStep {
  const [next, code, title] = turnOf(node)
  const step = { ...describe(store, node), next, code, title, time }
  assignTasks(store, step)
  return step
}

function tellOthers({ store, asker }: SignedCall, people: readonly (string | null)[], step: WorkStep) {
  for (const id of new Set(people.filter(isPerson))) {
    if (id !== asker.account.ID && !step.next.includes(id))
      sendMessage(store, id, { ...step, next: [], code: MESSAGE.NEWS })
  }
}

const copied = ({ CcAccountStr }: ScheduleItem) => CcAccountStr.split(',')

/**
 * `dimension` 1: the nodes that wait for this person. 2: those on which he has acted and that don't wait for him. 3:
 * those of which he gets a copy.
 */
export function listPlanNodesOfPerson(store: Store, AccountID: string, dimension: number): ScheduleItem[] {
  const nodes = store.table(scheduleItems).all()
  const waits = (node: ScheduleItem) => canReport(node, AccountID) || canExamine(node, AccountID)
  const byTime = (field: 'CompleteTime' | 'ReportTime') => (one: ScheduleItem, other: ScheduleItem) =>
    (one[field] ?? '').localeCompare(other[field] ?? '')
  if (dimension === 1) return nodes.filter(waits).sort(byTime('CompleteTime'))
  const own = new Set(
    dimension === 2
      ? store
          .table(nodeRecordings)
          .where({ CreaterID: AccountID })
          .map(({ ScheduleItemID }) => ScheduleItemID)
      : [],
  )
  return nodes
    .filter((node) =>
      dimension === 2 ? own.has(node.ScheduleItemID) && !waits(node) : copied(node).includes(AccountID),
    )
    .sort(byTime('ReportTime'))
    .reverse()
}

type Recorded = Pick<StoredNodeRecording, 'RecordingType' | 'AuditStatus' | 'ReviewerID' | 'Reviewer'>

/** Adds an entry about a node. With `key`, replaces the entry with this ID. */
function note(
  { store, asker: { account, organisation } }: SignedCall,
  { ScheduleItemID, Content }: NodeDecision,
  facts: Recorded,
  images: readonly NodePhoto[] = [],
  key = '',
) {
  const storedRecording = store.table(nodeRecordings).get(key)
  return store.table(nodeRecordings).put({
    ScheduleItemRecordingID: storedRecording?.ScheduleItemRecordingID ?? randomUUID(),
    ScheduleItemID,
    Content,
    ...facts,
    CreaterID: account.ID,
    CreaterName: account.UserName,
    CompanyLevelOrgName: organisation.name,
    AccountHeadImg: account.HeadImg,
    CreateTime: storedRecording?.CreateTime ?? timeWithDashes(),
    images: images.map(({ FileUrl, FileType }, Number) => ({ FileUrl, FileType, Number })),
  })
}

const nodeFor = ({ store }: SignedCall, id: string) =>
  store.table(scheduleItems).get(id) ?? throwRefusal('该节点不存在')

/** Refuses a reviewer who has left the project: nobody could review the node. */
function requireReviewerInProject({ store, asker }: SignedCall, ProID: string, reviewer: unknown): void {
  const people = findPeople(store, { TopOrgID: asker.organisation.TopOrgID, ProID })
  if (reviewer && !people.some(({ AccountID }) => AccountID === reviewer)) throwRefusal('审核人不在此项目中')
}

/**
 * Saves a report on a node. With `key`, replaces the report with this ID. `node` must then be the node as it was before
 * the replaced report.
 */
function takeReport(call: SignedCall, node: ScheduleItem, wish: NodeReport, key?: string): string {
  const { ScheduleItemRecordingModel: model, ScheduleItemRecordingImgList: images } = wish
  const { STAGE, COMPLETION } = PLAN_NODE_REPORT_TYPE
  const { store } = call
  const isStage = Number(model.RecordingType) === STAGE
  if (!isStage && Number(model.RecordingType) !== COMPLETION) throwRefusal('请选择汇报类型')
  if (!isStage) requireReviewerInProject(call, node.ProID, model.ReviewerID)
  const wasCompletion = store.table(nodeRecordings).get(key ?? '')?.RecordingType === COMPLETION
  const reviewer = isStage ? {} : { ReviewerID: model.ReviewerID, Reviewer: model.Reviewer }
  const type = isStage ? { RecordingType: STAGE, AuditStatus: 0 } : { RecordingType: COMPLETION, AuditStatus: REPORTED }
  const { ScheduleItemRecordingID, CreateTime: ReportTime } = note(call, model, { ...type, ...reviewer }, images, key)
  const changed = store
    .table(scheduleItems)
    .update(node.ScheduleItemID, { ...node, ...reviewer, ReportTime, ...(!isStage && { AuditStatus: REPORTED }) })
  // A completion passes the turn on. A stage report only sends messages, unless it replaces a completion.
  if (!isStage || wasCompletion) tellOthers(call, copied(node), assignPlanNodeTask(store, changed))
  else {
    const news = { ...describe(store, node), next: [], code: MESSAGE.NEWS, title: '进度节点阶段汇报' }
    tellOthers(call, [node.ReviewerID, ...copied(node)], news)
  }
  return ScheduleItemRecordingID
}

/** Describes the newest entry about the node. Null if that is the entry with the ID `recording`. */
function eventSince(store: Store, ScheduleItemID: string, recording: string): string | null {
  const last = findNodeRecordings(store, ScheduleItemID).at(-1)!
  return last.ScheduleItemRecordingID === recording
    ? null
    : `${last.CreaterName}已于${last.CreateTime.slice(5, 16)}处理该节点`
}

export function reportOnPlanNode(call: SignedCall<NodeReport>): void {
  const { content, store, asker } = call
  const { ScheduleItemID, Content } = content.ScheduleItemRecordingModel
  if (!Content.trim()) throwRefusal('请输入内容')
  performOnce(
    call,
    `node report ${ScheduleItemID}`,
    () => {
      const before = nodeFor(call, ScheduleItemID)
      if (before.PrincipalID !== asker.account.ID) throwRefusal('只有节点负责人可以汇报')
      if (!canReport(before, asker.account.ID)) throwRefusal('该节点已汇报，不能重复汇报', State.alreadyHandled)
      return { before, recording: takeReport(call, before, content) }
    },
    {
      state: State.alreadyHandled,
      describeLaterStep: ({ recording }, hasChanged) => hasChanged && eventSince(store, ScheduleItemID, recording),
      correct: ({ before, recording }) => ({ before, recording: takeReport(call, before, content, recording) }),
    },
  )
}

export function decideOnPlanNodeReport(call: SignedCall<NodeDecision>, isApproved: boolean): void {
  const { content, store, asker } = call
  const { ScheduleItemID, Content } = content
  if (!Content.trim()) throwRefusal('请输入内容')
  const facts = { RecordingType: PLAN_NODE_REPORT_TYPE.COMPLETION, AuditStatus: isApproved ? APPROVED : REJECTED }
  performOnce(
    call,
    `node decision ${String(isApproved)} ${ScheduleItemID}`,
    () => {
      const node = nodeFor(call, ScheduleItemID)
      if (node.ReviewerID !== asker.account.ID) throwRefusal('只有节点审核人可以审核')
      if (!canExamine(node, asker.account.ID)) throwRefusal('该节点已审核', State.alreadyHandled)
      const { ScheduleItemRecordingID } = note(call, content, facts)
      const changed = store.table(scheduleItems).update(ScheduleItemID, {
        AuditStatus: facts.AuditStatus,
        // The node counts as completed when it was reported, however long the approval took.
        ...(isApproved && { Status: COMPLETED_PLAN_NODE_STATUS, ActualCompleteTime: node.ReportTime }),
      })
      tellOthers(call, [node.PrincipalID, ...copied(node)], assignPlanNodeTask(store, changed))
      return ScheduleItemRecordingID
    },
    {
      state: State.alreadyHandled,
      describeLaterStep: (recording, hasChanged) => hasChanged && eventSince(store, ScheduleItemID, recording),
      correct: (recording) => void note(call, content, facts, [], recording),
    },
  )
}
