import { signedInUser } from '@/app/permissions'
import { type PagedResult, post } from '@/app/request'
import { action, EMPTY, type Page, type PageAnswer, paged } from '@/app/request/actions'
import { formatDate } from '@/utils'
import type {
  CollectionTask,
  FillRow,
  FollowedTask,
  SavedRow,
  SummaryColumn,
  SummaryRow,
  TaskAccount,
  TemplateColumn,
  Unit,
} from './records'

export * from './fill'
export * from './records'

const OrderBy = 'CreateTime Desc'
const RUNNING = 0

const getMine = paged<{ OrderBy: string; Type: number; IsDeleted: 0 }, CollectionTask>('InfoGetTaskGetMyPage')

/** The tasks of the signed-in user. Tab 0: to fill in. 1: submitted. 2: expired. */
export const myTasks = (tab: number, page: Page) => getMine({ OrderBy, Type: tab + 1, IsDeleted: 0 }, page)

const getFollowed = paged<object, FollowedTask>('GetInfoGetTaskSubmitPage')

/** The tasks that the user's organisation has set. Tab 0: running. 1: expired. */
export function followedTasks(tab: number, page: Page) {
  const now = formatDate(new Date(), 'yyyy/MM/dd hh:mm:ss')
  const time = tab === RUNNING ? { EndTimeStart: now } : { EndTimeEnd: now }
  return getFollowed({ OrderBy, InfoGetOrgID: signedInUser()?.OrgModel.id, IsDeleted: 0, ...time }, page)
}

const getAccounts = paged<object, TaskAccount>('InfoGetTaskGetAccountPage')

/** Numbers the rows, which have no ids. `before` rows are loaded already. */
function numbered<Row>({ Items, ...answer }: PagedResult<Row>, before: number) {
  return { ...answer, Items: Items.map((row, index) => ({ row, number: before + index + 1 })) }
}

/** The accounts that have submitted a task (`SubmitResult` 1), or that haven't (0). */
export const taskAccounts = async (InfoGetTaskID: string, SubmitResult: 0 | 1, page: Page) =>
  numbered(
    await getAccounts({ InfoGetTaskID, OrderBy, IsDeleted: 0, SubmitResult }, page),
    (page.PageNumber - 1) * page.PageSize,
  )

const countAccounts = action<object, number>('InfoGetTaskGetAccountCount')

export const countMissing = (InfoGetTaskID: string) => countAccounts({ InfoGetTaskID, IsDeleted: 0, SubmitResult: 0 })

/** One page of the submitted answers, with the columns of the whole table. `before` rows are loaded already. */
export async function taskSummary(PostContent: string, page: Page, before: number) {
  const { PostContent: found, Callback } = await post<PageAnswer<SummaryRow> | null>('InfoGetTaskGetPageReport', {
    ...page,
    PostContent,
  })
  const rows = { ...EMPTY, ...found, Items: found?.Items ?? [] }
  return { columns: (Callback ?? []) as SummaryColumn[], rows: numbered(rows, before) }
}

const getFills = action<object, SavedRow[] | null>('InfoGetFillGetList')
const getUnits = action<object, Unit[] | null>('InfoGetTaskGetTaskAuthInfo')
const getColumns = action<object, TemplateColumn[] | null>('InfoGetTemplateDetailsList')

const ownFills = async (InfoGetTaskID: string, more = {}) =>
  (await getFills({ InfoGetTaskID, ...more, CreaterID: signedInUser()?.ID })) ?? []

/** The user's answers on the server, in the order of his form. */
export const submittedRows = (InfoGetTaskID: string) =>
  ownFills(InfoGetTaskID, { OrderBy: 'ObjIndex asc', IsDeleted: 0 })

/** Reads what the form is made of: the user's answers on the server, the units and the columns. */
export async function taskParts(InfoGetTaskID: string, IGTID: string, FillEimension: number) {
  const [saved, units, columns] = await Promise.all([
    ownFills(InfoGetTaskID),
    getUnits({ InfoGetTaskID, FillEimension: Number.isNaN(FillEimension) ? null : Math.trunc(FillEimension) }),
    getColumns({ ...(IGTID && { IGTID }), IsDelete: 0, OrderBy: 'CreateTime ASC' }),
  ])
  return { saved, units: units ?? [], columns: columns ?? [] }
}

export const InfoGetFillSave = action<FillRow[]>('InfoGetFillSave')

export const InfoGetFillCancel = action<string>('InfoGetFillCancel')
