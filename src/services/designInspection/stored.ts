import { signedInUser } from '@/app/permissions'
import { DBUtils } from '@/db'
import { CREATE_TIME_ORDER } from '@/services/storedList'
import { noteAcceptedRecordChanges } from '@/sync/changedHere'
import { sortedByCreateTime, groupBy, logAndReturn } from '@/utils'
import { DESIGN_PROBLEM_STATUS } from './actions'
import type { DepartmentAccount, DesignBatch, DesignProblemModel } from './records'

const BATCHES = 't_design_inspection_batch'
const PROBLEMS = 't_check_dsproblem'

/** Reads the batches of all projects from the phone, the newest first. */
export const storedDesignBatches = async (): Promise<DesignBatch[]> =>
  sortedByCreateTime(await DBUtils.sql.select<DesignBatch>(BATCHES)).reverse()

export const storedDesignBatch = async (DesignInspectionBatchID: string): Promise<DesignBatch | undefined> =>
  (await DBUtils.sql.select<DesignBatch>(BATCHES, { DesignInspectionBatchID }))[0]

export const storedDepartmentAccounts = (DesignInspectionBatchID: string) =>
  DBUtils.sql.select<DepartmentAccount>('t_department_account', { DesignInspectionBatchID })

export interface DesignDepartment {
  id: string
  name: string
  people: string
}

/** Groups the accounts by department, in the order in which the departments first occur. */
export const groupAccountsByDepartment = (accounts: readonly DepartmentAccount[]): DesignDepartment[] =>
  [...groupBy(accounts, ({ BusinessID }) => BusinessID)].map(([id, people]) => ({
    id,
    name: people[0]!.BusinessName,
    people: people.map(({ AccountName }) => AccountName).join(),
  }))

/** The columns that a list needs to show a problem. */
const LISTED_COLUMNS = [
  'DesignInspectionCheckProblemID',
  'Status',
  'PrincipalID',
  'RectificationDate',
  'ImgUrl',
  'Position',
  'ProblemDescription',
  'ParentProName',
] as const

export type ListedDesignProblem = Pick<DesignProblemModel, (typeof LISTED_COLUMNS)[number]>

/**
 * Updates the phone's copies of problems after the user's step, so that his to-dos are right before the next
 * synchronisation.
 */
export async function updateDesignProblemCopies(
  ids: readonly string[],
  fields: Partial<Pick<DesignProblemModel, 'Status' | 'PrincipalID'>>,
): Promise<void> {
  noteAcceptedRecordChanges(...ids)
  await DBUtils.sql
    .update(PROBLEMS, fields, { DesignInspectionCheckProblemID: ids })
    .catch(logAndReturn('updateDesignProblemCopies'))
}

/** Reads `limit` problems on the phone that wait for the user, the newest first. Skips the first `offset`. */
export async function readDesignProblemsOfUser(limit: number, offset: number): Promise<ListedDesignProblem[]> {
  const ID = DBUtils.jSDataToDatabaseData(signedInUser()?.ID ?? '')
  // Adds missing columns: the table has none for fields that the server has always left out.
  await DBUtils.sql.updateTableColumns(PROBLEMS, [...LISTED_COLUMNS, 'RetestID', 'CreateTime'])
  const { rows } = await DBUtils.sql.execute(
    `SELECT ${LISTED_COLUMNS.join()} FROM ${PROBLEMS}
    WHERE (PrincipalID = ? AND Status = ?) OR (RetestID = ? AND Status = ?)
    ORDER BY ${CREATE_TIME_ORDER} DESC, DesignInspectionCheckProblemID LIMIT ? OFFSET ?`,
    [ID, DESIGN_PROBLEM_STATUS.OPEN, ID, DESIGN_PROBLEM_STATUS.RECTIFIED, limit, offset],
  )
  return DBUtils.DBRowsToArray<ListedDesignProblem>(rows)
}
