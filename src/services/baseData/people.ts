import { DBUtils } from '@/db'
import { missingColumns } from '@/db/columns'
import { within } from '@/db/connection'
import type { Report } from '@/sync/area'
import { downloadChanges } from '@/sync/download'
import type { CompanyPerson } from './records'

const TABLE = 't_personnel_company'
const LEFT = 40

/** Servers spell it `IsDeleted`, `isdeleted` or by a status, as a number, a text or a truth value. */
export const hasLeft = (person: object) => Object.entries(person).some(([field, value]) => {
  if (/^status$/i.test(field)) return Number(value) === LEFT
  return /^isdeleted?$/i.test(field) && ['true', '1'].includes(String(value))
})

/** Somebody may work for several organisations, and leaves one without leaving the others. */
export async function storePeople(people: CompanyPerson[]): Promise<void> {
  const organisations = new Map<string, string[]>()
  for (const { OrgID, id } of people) organisations.set(OrgID, [...(organisations.get(OrgID) ?? []), id])
  const columns = missingColumns(new Set(people.flatMap(Object.keys)))
  await within(undefined, async (transaction) => {
    await DBUtils.sql.create(TABLE, columns, null, transaction)
    await DBUtils.sql.updateTableColumns(TABLE, columns, transaction)
    for (const [OrgID, id] of organisations) await DBUtils.sql.delete(TABLE, { OrgID, id }, transaction)
    await DBUtils.sql.insert(TABLE, people.filter((person) => !hasLeft(person)), transaction)
  })
}

/** The staff of the owner's organisations. */
export const SynchronizeAccountList = ({ ProjectOrgIDList }: { ProjectOrgIDList: string[] }, report?: Report) =>
  downloadChanges<CompanyPerson>({
    action: 'SynchronizeAccountList', group: 'AccountList', owners: [...new Set(ProjectOrgIDList)],
    ownersField: 'ProjectOrgIDList', store: storePeople,
  }, report)
