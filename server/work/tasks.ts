import { randomUUID } from 'node:crypto'
import type { UserTask as ListedTask } from '../../src/services/userTasks'
import type { Message as PhoneMessage } from '../../src/services/workbench'
import { isCorrecting } from '../company/receipts'
import type { Project } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { dashTime } from '../times'

const moduleNames = {
  1: '日常检查',
  2: '工序验收',
  3: '材料验收',
  4: '四方沟通',
  5: '现场签证单',
  6: '现场签证确认单',
  7: '产值及付款申请单',
  8: '桩基申报记录',
  9: '合同结算',
  10: '设计变更单',
  11: '设计变更完工确认单',
  12: '工作记录',
  13: '文件审批',
  14: '专项检查',
  15: '客服转办',
  18: '设计巡检',
  19: '信息收集',
  20: '支护工程',
  21: '进度计划',
  22: '大型机械设备',
} as const

export type ModuleCode = keyof typeof moduleNames

export const TaskStatus = { open: 1, done: 2 } as const
export const CheckStatus = { unread: 1, read: 2 } as const

export interface UserTask extends ListedTask {
  AccountID: string
  /** People who work for two groups see the tasks of the one in which they are signed in. */
  TopOrgID: string
  ModuleCode: ModuleCode
  Status: number
  /** Then it ends by itself, in ms. */
  until?: number
}

export type MessageState = 'new' | 'pushed' | 'pulled' | 'read'

export interface SentMessage {
  PullID: string
  AccountID: string
  TopOrgID: string
  state: MessageState
  until?: number
  /** As phones get it. */
  message: Omit<PhoneMessage, 'ISRead'>
}

/** Whether its time is up. */
export const isOver = ({ until }: { until?: number }) => until !== undefined && until <= Date.now()

export const userTasks = defineTable<UserTask>('userTask', 'UserTaskID', 'server')
export const sentMessages = defineTable<SentMessage>('message', 'PullID', 'server')

export interface Step {
  module: ModuleCode
  /** The key of the business record. */
  record: string
  /** The record's project; its group alone where it belongs to none. */
  place: Pick<Project, 'TopOrgID'> & Partial<Pick<Project, 'ProID' | 'ProName'>>
  /** The accounts whose turn it is now; nobody when the work on the record has ended. */
  next: string[]
  /** What happened, in a few words. */
  title: string
  /** What it is about. */
  text: string
  /** Tells the phone which page the message opens. */
  code: number
  /** The type of the document, for the codes that need it. */
  type?: number
  /** For the information collection. */
  fill?: { FillEimension: number; InfoGetTemplateID: string }
  time?: number
  /** When the work ends, done or not, in ms. */
  until?: number
}

/**
 * Every step of a business record goes through here: whoever had to act is done, and whoever is next gets a task and
 * a message. When a step comes again with other content, only those hear of it whom that concerns anew.
 */
export function handOn(store: Store, step: Step): void {
  if (isCorrecting()) withdrawWork(store, step)
  else closeWork(store, step)
  for (const AccountID of new Set(step.next)) {
    if (isCorrecting() && keepsTurn(store, AccountID, step)) continue
    openTask(store, AccountID, step)
    post(store, AccountID, step)
  }
}

/** Ends everybody's turn, or that of one person alone. Whoever only has a copy still has to read of it. */
export function closeWork(store: Store, { module, record }: Pick<Step, 'module' | 'record'>, AccountID?: string): void {
  const person = AccountID === undefined ? {} : { AccountID }
  const tasks = store.table(userTasks)
  const open = { BusinessTableID: record, ModuleCode: module, Status: TaskStatus.open, ...person }
  for (const task of tasks.where(open)) {
    tasks.update(task.UserTaskID, { Status: TaskStatus.done })
    readMessages(store, record, task.AccountID)
  }
}

function readMessages(store: Store, record: string, AccountID: string): void {
  const messages = store.table(sentMessages)
  for (const { PullID, state, message } of messages.where({ AccountID })) {
    if (message.ID === record && state !== 'read') messages.update(PullID, { state: 'read' })
  }
}

/** Those whose turn it is no longer have done nothing: they never had to. */
function withdrawWork(store: Store, { module, record, next }: Step): void {
  const tasks = store.table(userTasks)
  const open = tasks.where({ BusinessTableID: record, ModuleCode: module, Status: TaskStatus.open })
  for (const { UserTaskID, AccountID } of open.filter((task) => !next.includes(task.AccountID))) {
    tasks.remove(UserTaskID)
    readMessages(store, record, AccountID)
  }
}

/** Whoever has the turn already finds the new words in his to-do and in his message. */
function keepsTurn(store: Store, AccountID: string, step: Step): boolean {
  const turn = { AccountID, BusinessTableID: step.record, ModuleCode: step.module, Status: TaskStatus.open }
  const [task] = store.table(userTasks).where(turn)
  if (!task) return false
  store.table(userTasks).update(task.UserTaskID, { TaskTitle: titleOf(step) })
  rewrite(store, AccountID, step)
  return true
}

function rewrite(store: Store, AccountID: string, { record, code, title, text }: Message): boolean {
  const known = store
    .table(sentMessages)
    .where({ AccountID })
    .findLast(({ message }) => message.ID === record && message.Code === code)
  if (known)
    store.table(sentMessages).update(known.PullID, { message: { ...known.message, Title: title, MsgContent: text } })
  return known !== undefined
}

/** Somebody may have the same place on two sites. */
const titleOf = ({ place: { ProName }, text }: Step) =>
  ProName && !text.includes(ProName) ? `${ProName} ${text}` : text

function openTask(store: Store, AccountID: string, step: Step): void {
  const { module, record, place, fill, time, until } = step
  store.table(userTasks).put({
    UserTaskID: randomUUID(),
    AccountID,
    TopOrgID: place.TopOrgID,
    ModuleCode: module,
    ModuleName: moduleNames[module],
    TaskTitle: titleOf(step),
    CreateTime: dashTime(time),
    Status: TaskStatus.open,
    CheckStatus: CheckStatus.unread,
    BusinessTableID: record,
    APPAddress: fill ? JSON.stringify({ ID: record, ...fill }) : null,
    until,
  })
}

type Message = Omit<Step, 'module' | 'next'> & Partial<Step>

export function sendMessage(store: Store, AccountID: string, message: Message): void {
  if (!isCorrecting() || !rewrite(store, AccountID, message)) post(store, AccountID, message)
}

function post(
  store: Store,
  AccountID: string,
  { record, place, title, text, code, type, fill, time, until }: Message,
): void {
  const PullID = randomUUID()
  store.table(sentMessages).put({
    PullID,
    AccountID,
    TopOrgID: place.TopOrgID,
    state: 'new',
    until,
    message: {
      PullID,
      Code: code,
      Type: type,
      ID: record,
      ProjectID: place.ProID,
      ProjectName: place.ProName,
      Title: title,
      MsgContent: text,
      Time: dashTime(time),
      ...fill,
    },
  })
}
