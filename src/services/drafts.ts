import { shell } from '@shell'
import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import { Utils } from '@/utils'

export type DraftRow = Record<string, unknown>

interface DraftKind {
  table: string
  /** The column that tells the rows apart. */
  key: string
  /** Which rows are drafts, where the table holds others, too. `asked` is what a page filters by. */
  isDraft?: (row: DraftRow, asked: Record<string, string>) => boolean
}

const kind = (table: string, more?: Partial<DraftKind>): DraftKind => ({ table, key: 'saveLocalTime', ...more })

/** What people began on this phone and have not sent, by the names under which pages ask for one kind alone. */
export const draftKinds = {
  getProblemDraft: kind('t_local_check'),
  // The others are verdicts that wait for the network.
  getAcceptanceDraft: kind('t_local_acceptance', { isDraft: ({ IsPass }) => IsPass === null || IsPass === undefined }),
  getProgressDraft: kind('t_local_Progress', {
    isDraft: ({ missionStatus }, asked) => 'missionStatus' in asked || missionStatus === 0,
  }),
  getDsProblemDraft: kind('t_local_dsProblem'),
  getMaterialDraft: kind('t_local_material', { key: 'MaterialAcceptanceID' }),
  getRealQuantityDraft: kind('t_local_quantity'),
  getPileFoundationDraft: kind('t_local_pile_foundation'),
}

export type DraftName = keyof typeof draftKinds

const names = Object.keys(draftKinds) as DraftName[]

export interface Draft {
  /** Unlike all others. */
  id: string
  kind: DraftName
  row: DraftRow
  /** It is complete and goes to the server with the next synchronisation. */
  isQueued: boolean
}

const QUEUED = 200

/** A name that the table doesn't have finds nothing. */
const meets = (row: DraftRow, asked: Record<string, string>) =>
  Object.entries(asked).every(([column, text]) => Object.hasOwn(row, column) && String(row[column]) === text)

/** All drafts, or those of one kind that meet the given values. A table that can't be read keeps back no other. */
export async function readDrafts(only?: string, asked: Record<string, string> = {}): Promise<Draft[]> {
  const wanted = names.filter((name) => !only || name === only)
  const results = await shell.database.run(
    wanted.map((name) => ({ sql: `SELECT * FROM ${draftKinds[name].table}` })), { each: true })
  return results.flatMap(({ rows, error }, place) => {
    if (error) Utils.showErrorTips(error, 'readDrafts')
    const name = wanted[place]!
    const { key, isDraft = () => true } = draftKinds[name]
    return DBUtils.DBRowsToArray<DraftRow>(rows)
      .filter((row) => isDraft(row, asked) && meets(row, asked))
      .map((row) => ({ id: `${name} ${String(row[key])}`, kind: name, row, isQueued: row.missionStatus === QUEUED }))
  })
}

export const countDrafts = async (): Promise<number> => (await readDrafts()).length

/** All of them go, or none. */
export function deleteDrafts(drafts: readonly Draft[]): Promise<void> {
  return within(undefined, async (transaction) => {
    for (const name of names) {
      const { table, key } = draftKinds[name]
      const keys = drafts.filter((draft) => draft.kind === name).map(({ row }) => row[key])
      if (keys.length) await DBUtils.sql.delete(table, { [key]: keys }, transaction)
    }
  })
}
