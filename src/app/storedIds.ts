import { shell, type Statement } from '@shell'
import { IDS_IN_JSON } from '@/utils/oneForm'

const KEY = 'SMALL_IDS'
/** Grows with what is made small. */
const VERSION = '2'
/** What the server has given as it stands, or knows this phone by. */
const SPARED = ['UserToken', 'userENS', 'AliOSS', 'CLIENTID', 'PHONE_INSTALLATION']

const WORK = /^t_local_/i
/** Of these, closed rows may have stayed where the server writes the flag as a number or a text. */
const BATCHES = /_batch$/

/** Of an id, or of several that are joined by commas or spaces. */
const isCapital = (column: string) => `(length(${column}) > 35 AND ${column} GLOB '????????-????-????-????-*'
  AND ${column} GLOB '*[A-F]*' AND NOT ${column} GLOB '*[^0-9A-Fa-f, -]*')`

const smallIds = (text: string) => text.replace(IDS_IN_JSON, (ids) => ids.toLowerCase())

/** One pass over each table, in the database itself: there may be a hundred thousand rows. */
function statementsFor(table: string, names: readonly string[]): Statement[] {
  const columns = names.map((name) => `"${name}"`)
  const changes = columns.map((column) => `${column} = iif(${isCapital(column)}, lower(${column}), ${column})`)
  const closed =
    names.includes('IsClosed') && BATCHES.test(table)
      ? [{ sql: `DELETE FROM "${table}" WHERE lower(ltrim("IsClosed", char(16))) IN ('1', 'true')` }]
      : []
  return [{ sql: `UPDATE "${table}" SET ${changes.join()} WHERE ${columns.map(isCapital).join(' OR ')}` }, ...closed]
}

/** Drafts and queued records hold whole records in their columns. The lists of the server come anew. */
async function workStatements(table: string): Promise<Statement[]> {
  const [found] = await shell.database.run([{ sql: `SELECT rowid AS "row id", * FROM "${table}"` }])
  return found!.rows.flatMap((row) => {
    const { 'row id': id, ...values } = row as Record<string, string | number | null>
    return Object.entries(values).flatMap(([column, value]) => {
      const small = typeof value === 'string' ? smallIds(value) : value
      return small === value
        ? []
        : [{ sql: `UPDATE "${table}" SET "${column}" = ? WHERE rowid = ?`, values: [small, id!] }]
    })
  })
}

async function changeTables() {
  const [found] = await shell.database.run([
    {
      sql: `SELECT t.name AS name, json_group_array(c.name) AS columns FROM sqlite_master t, pragma_table_info(t.name) c
      WHERE t.type = 'table' AND t.name LIKE 't!_%' ESCAPE '!' GROUP BY t.name`,
    },
  ])
  for (const { name, columns } of found!.rows as unknown as { name: string; columns: string }[]) {
    await shell.database.run(statementsFor(name, JSON.parse(columns) as string[]))
    if (WORK.test(name)) await shell.database.run(await workStatements(name))
  }
}

/**
 * Earlier versions stored ids as the server wrote them, some in capitals; now they come small, and what the phone holds
 * would no longer be found by them. Happens once for each version.
 */
export async function makeStoredIdsSmall() {
  if (shell.storage.get(KEY) === VERSION) return
  const kept = shell.storage
    .keys()
    .filter((key) => !SPARED.includes(key))
    .map((key) => [key, smallIds(shell.storage.get(key)!)])
  await shell.storage.setAll(Object.fromEntries(kept) as Record<string, string>)
  await changeTables()
  shell.storage.set(KEY, VERSION)
}
