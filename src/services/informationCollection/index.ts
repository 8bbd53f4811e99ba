import { signedInUser } from '@/app/permissions'
import { type PagedResult, post } from '@/app/request'
import {
  serverAction,
  EMPTY_LIST_PAGE,
  type PagingFields,
  type PagedListResponse,
  pagedAction,
} from '@/app/request/actions'
import { formatDate } from '@/utils'
import type {
  CollectionTask,
  FillRow,
  OrganisationTask,
  SavedFillRow,
  SummaryColumn,
  SummaryRow,
  CollectionTaskAccount,
  TemplateColumn,
  Unit,
} from './records'

export * from './fill'
export * from './records'

const OrderBy = 'CreateTime Desc'
const RUNNING = 0

const getMine = pagedAction<{ OrderBy: string; Type: number; IsDeleted: 0 }, CollectionTask>('InfoGetTaskGetMyPage')

/** The tasks of the signed-in user. Tab 0: to fill in. 1: submitted. 2: expired. */
export const readOwnCollectionTasks = (tab: number, page: PagingFields) =>
  getMine({ OrderBy, Type: tab + 1, IsDeleted: 0 }, page)

const getFollowed = pagedAction<object, OrganisationTask>('GetInfoGetTaskSubmitPage')

/** The tasks that the user's organisation has set. Tab 0: running. 1: expired. */
export function readOrganisationCollectionTasks(tab: number, page: PagingFields) {
  const now = formatDate(new Date(), 'yyyy/MM/dd hh:mm:ss')
  const time = tab === RUNNING ? { EndTimeStart: now } : { EndTimeEnd: now }
  return getFollowed({ OrderBy, InfoGetOrgID: signedInUser()?.OrgModel.id, IsDeleted: 0, ...time }, page)
}

const getAccounts = pagedAction<object, CollectionTaskAccount>('InfoGetTaskGetAccountPage')

/** Numbers the rows, which have no ids. `before`: how many rows are loaded already. */
function numbered<Row>({ Items, ...answer }: PagedResult<Row>, before: number) {
  return { ...answer, Items: Items.map((row, index) => ({ row, number: before + index + 1 })) }
}

/** The accounts that have submitted a task (`SubmitResult` 1), or that haven't (0). */
export const readCollectionTaskAccounts = async (InfoGetTaskID: string, SubmitResult: 0 | 1, page: PagingFields) =>
  numbered(
    await getAccounts({ InfoGetTaskID, OrderBy, IsDeleted: 0, SubmitResult }, page),
    (page.PageNumber - 1) * page.PageSize,
  )

const countAccounts = serverAction<object, number>('InfoGetTaskGetAccountCount')

export const countMissingSubmissions = (InfoGetTaskID: string) =>
  countAccounts({ InfoGetTaskID, IsDeleted: 0, SubmitResult: 0 })

/** Reads a page of the submitted answers, and the columns of the table. `before`: how many rows are loaded already. */
export async function readAnswerSummaryPage(PostContent: string, page: PagingFields, before: number) {
  const { PostContent: summary, Callback } = await post<PagedListResponse<SummaryRow> | null>(
    'InfoGetTaskGetPageReport',
    {
      ...page,
      PostContent,
    },
  )
  const rows = { ...EMPTY_LIST_PAGE, ...summary, Items: summary?.Items ?? [] }
  return { columns: (Callback ?? []) as SummaryColumn[], rows: numbered(rows, before) }
}

const getFills = serverAction<object, SavedFillRow[] | null>('InfoGetFillGetList')
const getUnits = serverAction<object, Unit[] | null>('InfoGetTaskGetTaskAuthInfo')
const getColumns = serverAction<object, TemplateColumn[] | null>('InfoGetTemplateDetailsList')

const ownFills = async (InfoGetTaskID: string, more = {}) =>
  (await getFills({ InfoGetTaskID, ...more, CreaterID: signedInUser()?.ID })) ?? []

/** The user's answers on the server, in the order of his form. */
export const readOwnSubmittedAnswers = async (InfoGetTaskID: string) =>
  (await ownFills(InfoGetTaskID, { OrderBy: 'ObjIndex asc', IsDeleted: 0 })).map((row) => ({
    ...row,
    InfoGetFillDetailsList: (row.InfoGetFillDetailsList ?? []).filter(({ SubmitResult }) => (SubmitResult ?? 1) === 1),
  }))

/** Reads what the form is made of: the user's answers on the server, the units and the columns. */
export async function readCollectionFormParts(InfoGetTaskID: string, IGTID: string, FillEimension: number) {
  const [saved, units, columns] = await Promise.all([
    ownFills(InfoGetTaskID),
    getUnits({ InfoGetTaskID, FillEimension: Number.isNaN(FillEimension) ? null : Math.trunc(FillEimension) }),
    getColumns({ ...(IGTID && { IGTID }), IsDelete: 0, OrderBy: 'CreateTime ASC' }),
  ])
  return { saved, units: units ?? [], columns: columns ?? [] }
}

export const InfoGetFillSave = serverAction<FillRow[]>('InfoGetFillSave')

export const InfoGetFillCancel = serverAction<string>('InfoGetFillCancel')
