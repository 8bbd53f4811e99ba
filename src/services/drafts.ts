import { shell } from '@shell'

/** The rows that wait for their user to go on with them. A field without a value is kept in either of these forms. */
const drafts = {
  t_local_check: '',
  t_local_acceptance: "WHERE IsPass IS NULL OR IsPass = 'object:[null]'",
  t_local_Progress: 'WHERE missionStatus = 0',
  t_local_dsProblem: '',
  t_local_material: '',
  t_local_quantity: '',
  t_local_pile_foundation: '',
}

/** A table that can't be read, as before the first draft, counts nothing. */
export async function countDrafts(): Promise<number> {
  const counts = Object.entries(drafts).map(([table, condition]) =>
    ({ sql: `SELECT COUNT(*) AS count FROM ${table} ${condition}` }))
  const results = await shell.database.run(counts, { each: true })
  return results.reduce((sum, { rows }) => sum + Number(rows[0]?.count ?? 0), 0)
}
