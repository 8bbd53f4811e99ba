import { action, createPagedResult, throwRefusal, type SignedCall } from '../../action'
import { filterBy } from '../../../src/utils/lists'
import { hasEndedByItself, TaskStatus, type UserTask, userTasks } from '../../work/tasks'

function tasksOf({ asker, store }: SignedCall, fields: Partial<UserTask>) {
  const own = store.table(userTasks).where({ AccountID: asker.account.ID, TopOrgID: asker.organisation.TopOrgID })
  return filterBy(own, fields)
}

/** Leaves out tasks that have ended by themselves before the user did them. */
const listedTasks = (call: SignedCall, Status: number) =>
  tasksOf(call, { Status }).filter((task) => task.Status !== TaskStatus.open || !hasEndedByItself(task))

interface TaskFilter {
  ModuleCodeList: number[] | null
  Status: number
}

export const GetMyPage = action<TaskFilter>((call) => {
  const { ModuleCodeList, Status } = call.content
  const tasks = listedTasks(call, Status).filter((task) => ModuleCodeList?.includes(task.ModuleCode) ?? true)
  return createPagedResult(
    tasks.sort((one, other) => other.CreateTime.localeCompare(one.CreateTime)),
    call.page,
  )
})

export const GetMyCount = action<{ Status: number }>((call) => listedTasks(call, call.content.Status).length)

interface Mark {
  ID: string
  int1: number
}

const markAs = (field: 'Status' | 'CheckStatus') =>
  action<Mark>((call) => {
    const { ID, int1 } = call.content
    if (!tasksOf(call, { UserTaskID: ID }).length) throwRefusal('待办不存在')
    call.store.table(userTasks).update(ID, { [field]: int1 })
  })

export const UpdateStatus = markAs('Status')
export const UpdateCheckStatus = markAs('CheckStatus')
