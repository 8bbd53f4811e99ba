import { randomUUID } from 'node:crypto'
import type { UserTask as ListedTask } from '../../src/services/userTasks'
import type { Message as PhoneMessage } from '../../src/services/workbench'
import { isSavingCorrection } from '../company/receipts'
import type { Project } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { timeWithDashes } from '../times'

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
  /** The group of the task. People who work for two groups see the tasks of the one for which they are signed in. */
  TopOrgID: string
  ModuleCode: ModuleCode
  Status: number
  /** When the task ends by itself, in ms. */
  until?: number
}

export type MessageState = 'new' | 'pushed' | 'pulled' | 'read'

export interface SentMessage {
  PullID: string
  AccountID: string
  TopOrgID: string
  state: MessageState
  until?: number
  /** The message as phones get it. */
  message: Omit<PhoneMessage, 'ISRead'>
}

export const hasEndedByItself = ({ until }: { until?: number }) => until !== undefined && until <= Date.now()

export const userTasks = defineTable<UserTask>('userTask', 'UserTaskID', 'server')
export const sentMessages = defineTable<SentMessage>('message', 'PullID', 'server')

export interface WorkStep {
  module: ModuleCode
  /** ID of the business record. */
  record: string
  /** The record's project, or only its group if it belongs to no project. */
  place: Pick<Project, 'TopOrgID'> & Partial<Pick<Project, 'ProID' | 'ProName'>>
  /** Accounts that have to act now. */
  next: string[]
  /** What has happened, in a few words. Becomes the title of the message. */
  title: string
  /** What the to-do and the message are about. */
  text: string
  /** Tells the phone which page the message opens. */
  code: number
  /** The type of the document, for messages whose `code` stands for several types. */
  type?: number
  /** What the phone needs to open a task of the information collection. */
  fill?: { FillEimension: number; InfoGetTemplateID: string }
  time?: number
  /** When the to-do and the message end by themselves, in ms. */
  until?: number
}

/**
 * Closes the to-dos for a record, and gives each account in `next` a new one and a message. While a correction is
 * saved, accounts that already have a to-do keep it and get no second message.
 */
export function assignTasks(store: Store, step: WorkStep): void {
  if (isSavingCorrection()) withdrawWork(store, step)
  else closeTasks(store, step)
  for (const AccountID of new Set(step.next)) {
    if (isSavingCorrection() && keepsTurn(store, AccountID, step)) continue
    openTask(store, AccountID, step)
    post(store, AccountID, step)
  }
}

/**
 * Marks the open to-dos for a record as done, for all people or for one. Their messages count as read, but not those of
 * people who only get a copy.
 */
export function closeTasks(
  store: Store,
  { module, record }: Pick<WorkStep, 'module' | 'record'>,
  AccountID?: string,
): void {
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

/**
 * Deletes the to-dos of people who aren't in `next` any more. Marking them as done would be wrong: these people never
 * had to act.
 */
function withdrawWork(store: Store, { module, record, next }: WorkStep): void {
  const tasks = store.table(userTasks)
  const open = tasks.where({ BusinessTableID: record, ModuleCode: module, Status: TaskStatus.open })
  for (const { UserTaskID, AccountID } of open.filter((task) => !next.includes(task.AccountID))) {
    tasks.remove(UserTaskID)
    readMessages(store, record, AccountID)
  }
}

/**
 * If the person already has a to-do for the record, updates its text and that of the message; otherwise returns false.
 */
function keepsTurn(store: Store, AccountID: string, step: WorkStep): boolean {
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

/** Adds the name of the project: two projects may have places with the same name. */
const titleOf = ({ place: { ProName }, text }: WorkStep) =>
  ProName && !text.includes(ProName) ? `${ProName} ${text}` : text

function openTask(store: Store, AccountID: string, step: WorkStep): void {
  const { module, record, place, fill, time, until } = step
  store.table(userTasks).put({
    UserTaskID: randomUUID(),
    AccountID,
    TopOrgID: place.TopOrgID,
    ModuleCode: module,
    ModuleName: moduleNames[module],
    TaskTitle: titleOf(step),
    CreateTime: timeWithDashes(time),
    Status: TaskStatus.open,
    CheckStatus: CheckStatus.unread,
    BusinessTableID: record,
    APPAddress: fill ? JSON.stringify({ ID: record, ...fill }) : null,
    until,
  })
}

type Message = Omit<WorkStep, 'module' | 'next'> & Partial<WorkStep>

export function sendMessage(store: Store, AccountID: string, message: Message): void {
  if (!isSavingCorrection() || !rewrite(store, AccountID, message)) post(store, AccountID, message)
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
      Time: timeWithDashes(time),
      ...fill,
    },
  })
}
