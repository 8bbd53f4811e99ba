import { type PagedResult, post, type RequestFields } from '@/app/request'

/** A business record that waits for the user, or on which he has done his part. */
export interface UserTask {
  UserTaskID: string
  ModuleCode: number
  ModuleName: string
  TaskTitle: string
  CreateTime: string
  CheckStatus: number
  BusinessTableID: string
  /** For the information collection: what its page needs besides the key, as JSON text. */
  APPAddress: string | null
}

export const TASK_STATUS = { OPEN: 1, DONE: 2 } as const
export const CHECK_STATUS = { UNREAD: 1, READ: 2 } as const

export interface TaskFilter {
  Status: number
  /** Null for all modules. */
  ModuleCodeList: readonly number[] | null
}

/** The newest first. */
export async function UserTaskGetMyPage(
  filter: TaskFilter, page: Pick<RequestFields, 'PageNumber' | 'PageSize'>,
): Promise<PagedResult<UserTask>> {
  const PostContent = { ...filter, OrderBy: 'CreateTime DESC' }
  return (await post<PagedResult<UserTask>>('UserTaskGetMyPage', { ...page, PostContent })).PostContent
}

export const UserTaskUpdateStatus = (ID: string) =>
  post('UserTaskUpdateStatus', { PostContent: { ID, int1: TASK_STATUS.DONE } })

export const UserTaskUpdateCheckStatus = (ID: string) =>
  post('UserTaskUpdateCheckStatus', { PostContent: { ID, int1: CHECK_STATUS.READ } })
