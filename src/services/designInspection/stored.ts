import { signedInUser } from '@/app/permissions'
import { DBUtils } from '@/db'
import { byTime, groupBy } from '@/utils'
import { DESIGN_STATUS } from './actions'
import type { DepartmentAccount, DesignBatch, DesignProblemModel } from './records'

const BATCHES = 't_design_inspection_batch'
const PROBLEMS = 't_check_dsproblem'

/** Those of all projects, the newest first. */
export const storedDesignBatches = async (): Promise<DesignBatch[]> =>
  byTime(await DBUtils.sql.select<DesignBatch>(BATCHES)).reverse()

export const storedDesignBatch = async (DesignInspectionBatchID: string): Promise<DesignBatch | undefined> =>
  (await DBUtils.sql.select<DesignBatch>(BATCHES, { DesignInspectionBatchID }))[0]

export const storedDepartmentAccounts = (DesignInspectionBatchID: string) =>
  DBUtils.sql.select<DepartmentAccount>('t_department_account', { DesignInspectionBatchID })

export interface Department {
  id: string
  name: string
  people: string
}

/** In the order in which they first occur. */
export const departmentsOf = (accounts: readonly DepartmentAccount[]): Department[] =>
  [...groupBy(accounts, ({ BusinessID }) => BusinessID)].map(([id, people]) => ({
    id,
    name: people[0]!.BusinessName,
    people: people.map(({ AccountName }) => AccountName).join(),
  }))

/** What every list shows of a problem. */
const SHOWN = [
  'DesignInspectionCheckProblemID',
  'Status',
  'PrincipalID',
  'RectificationDate',
  'ImgUrl',
  'Position',
  'ProblemDescription',
  'ParentProName',
] as const

export type ListedDesignProblem = Pick<DesignProblemModel, (typeof SHOWN)[number]>

/** Those that wait for the user, the newest first: of thousands, so many behind the first ones. */
export async function waitingDesignProblems(most: number, before: number): Promise<ListedDesignProblem[]> {
  const ID = DBUtils.jSDataToDatabaseData(signedInUser()?.ID ?? '')
  // A server may leave out fields that have no value, and then no column stands for them.
  await DBUtils.sql.updateTableColumns(PROBLEMS, [...SHOWN, 'RetestID', 'CreateTime'])
  const { rows } = await DBUtils.sql.execute(
    `SELECT ${SHOWN.join()} FROM ${PROBLEMS}
    WHERE (PrincipalID = ? AND Status = ?) OR (RetestID = ? AND Status = ?)
    ORDER BY CreateTime DESC, DesignInspectionCheckProblemID LIMIT ? OFFSET ?`,
    [ID, DESIGN_STATUS.OPEN, ID, DESIGN_STATUS.RECTIFIED, most, before],
  )
  return DBUtils.DBRowsToArray<ListedDesignProblem>(rows)
}
