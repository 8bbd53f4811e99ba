import { DBUtils } from '@/db'
import { columnsForRows } from '@/db/columns'
import { runInTransaction } from '@/db/connection'
import type { ReportProgress } from '@/sync/area'
import { downloadChanges } from '@/sync/download'
import { pictureAddressesInColumn, createRowWriterReturningPictures } from '@/sync/store'
import { isTrueFlag } from '@/utils/flags'
import type { CompanyPerson } from './records'

const TABLE = 't_personnel_company'
const LEFT = 40

/**
 * Whether a person has left the organisation. Servers write this as `IsDeleted`, `isdeleted` or a status, with a
 * number, a text or a boolean.
 */
export const hasLeftOrganisation = (person: object) =>
  Object.entries(person).some(([field, value]) => {
    if (/^status$/i.test(field)) return Number(value) === LEFT
    return /^isdeleted?$/i.test(field) && isTrueFlag(value)
  })

export const storeDepartmentAccounts = createRowWriterReturningPictures<{ HeadImg: string }>(
  't_department_account',
  'DepartmentAccountID',
  'HeadImg',
)

/**
 * Stores changes of the staff. A person has a row for each of his organisations, and can leave one without leaving the
 * others.
 */
export async function storeStaff(people: CompanyPerson[]): Promise<void> {
  const organisations = new Map<string, string[]>()
  for (const { OrgID, id } of people) organisations.set(OrgID, [...(organisations.get(OrgID) ?? []), id])
  const columns = columnsForRows(people)
  await runInTransaction(undefined, async (transaction) => {
    await DBUtils.sql.create(TABLE, columns, null, transaction)
    await DBUtils.sql.updateTableColumns(TABLE, columns, transaction)
    for (const [OrgID, id] of organisations) await DBUtils.sql.delete(TABLE, { OrgID, id }, transaction)
    await DBUtils.sql.insert(
      TABLE,
      people.filter((person) => !hasLeftOrganisation(person)),
      transaction,
    )
  })
}

/**
 * Downloads the staff of the owner's organisations. Returns the addresses of their pictures, except for people who have
 * left.
 */
export const SynchronizeAccountList = (
  { ProjectOrgIDList }: { ProjectOrgIDList: string[] },
  progress?: ReportProgress,
) =>
  downloadChanges(
    {
      content: { ProjectOrgIDList: [...new Set(ProjectOrgIDList)] },
      action: 'SynchronizeAccountList',
      group: 'AccountList',
      listKey: 'ProjectOrgIDList',
      async store(people: CompanyPerson[]) {
        await storeStaff(people)
        return pictureAddressesInColumn(
          people.filter((person) => !hasLeftOrganisation(person)),
          'headimg',
        )
      },
    },
    progress,
  )

/**
 * Downloads the people who take part in the design inspections on this phone. Returns the addresses of their pictures.
 */
export async function SynchronizeDepartmentAccountList(
  content: { DesignInspectionBatchIDList?: string[] },
  progress?: ReportProgress,
): Promise<string[]> {
  const batches = await DBUtils.sql.select<{ DesignInspectionBatchID: string }>('t_design_inspection_batch')
  if (!batches.length) return []
  content.DesignInspectionBatchIDList = batches.map(({ DesignInspectionBatchID }) => DesignInspectionBatchID)
  return downloadChanges(
    {
      content,
      action: 'SynchronizeDepartmentAccountList',
      group: 'DepartmentAccount',
      listKey: 'DesignInspectionBatchIDList',
      timeKey: 'UpdateTime',
      store: storeDepartmentAccounts,
    },
    progress,
  )
}
