import { type PagingFields, pagedAction, wholeRequestAction } from '@/app/request/actions'

/** A to-do of the user: a business record that waits for him, or on which he has done his part. */
export interface UserTask {
  UserTaskID: string
  ModuleCode: number
  ModuleName: string
  TaskTitle: string
  CreateTime: string
  CheckStatus: number
  BusinessTableID: string
  /** For an information collection: its `ID`, `FillEimension` and `InfoGetTemplateID`, as JSON text. */
  APPAddress: string | null
}

export const TASK_STATUS = { OPEN: 1, DONE: 2 } as const
export const TASK_READ_STATUS = { UNREAD: 1, READ: 2 } as const

export interface TaskFilter {
  Status: number
  /** Null for all modules. */
  ModuleCodeList: readonly number[] | null
  OrderBy: 'CreateTime DESC'
}

interface StatusChange {
  PostContent: { ID: string; int1: number }
}

const getTasks = pagedAction<TaskFilter, UserTask>('UserTaskGetMyPage')

export const UserTaskGetMyPage = ({ PostContent, ...page }: PagingFields & { PostContent: TaskFilter }) =>
  getTasks(PostContent, page)

export const UserTaskGetMyCount = wholeRequestAction<number, { PostContent: { Status: number } }>('UserTaskGetMyCount')

export const UserTaskUpdateStatus = wholeRequestAction<unknown, StatusChange>('UserTaskUpdateStatus')

export const UserTaskUpdateCheckStatus = wholeRequestAction<unknown, StatusChange>('UserTaskUpdateCheckStatus')
