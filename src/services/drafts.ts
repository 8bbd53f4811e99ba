import { shell } from '@shell'
import { DBUtils } from '@/db'
import { runInTransaction } from '@/db/connection'
import { MISSION_STATUS } from '@/sync/missionStatus'
import { OTHER_GROUP_REASON, createOtherGroupCheck } from '@/sync/otherGroups'
import { logHandledError } from '@/utils'
import { type DraftKind, loadApplicationAreas } from './areas'

export type DraftRow = Record<string, unknown>

export interface Draft {
  /** Unique among the drafts of all kinds. */
  id: string
  kind: DraftKind<DraftRow>
  row: DraftRow
  /** The draft is complete, and the next synchronisation sends it. */
  isQueued: boolean
}

export const draftKeyColumn = ({ key = 'saveLocalTime' }: Pick<DraftKind<never>, 'key'>) => key

/** Loads the kinds of drafts in the order of the list. Pages use `name` to ask for the drafts of one kind. */
export async function loadDraftKinds(): Promise<[name: string, kind: DraftKind<DraftRow>][]> {
  const kinds = (await loadApplicationAreas()).flatMap(({ drafts = {} }) => Object.entries(drafts))
  return (kinds as unknown as [string, DraftKind<DraftRow>][]).sort(([, one], [, other]) => one.order - other.order)
}

/** Whether the row has all wanted values. A row without one of the columns doesn't match. */
const meets = (row: DraftRow, asked: Record<string, string>) =>
  Object.entries(asked).every(([column, text]) => Object.hasOwn(row, column) && String(row[column]) === text)

/**
 * Reads all drafts or, with `only`, the drafts of one kind that have the values `asked`. Skips tables that can't be
 * read.
 */
export async function readDrafts(only?: string, asked: Record<string, string> = {}): Promise<Draft[]> {
  const kinds = (await loadDraftKinds()).filter(([name]) => !only || name === only)
  const results = await shell.database.run(
    kinds.map(([, { table }]) => ({ sql: `SELECT * FROM ${table}` })),
    { continueOnError: true },
  )
  return results.flatMap(({ rows, error }, place) => {
    if (error) logHandledError(error, 'readDrafts')
    const [name, kind] = kinds[place]!
    const { isDraft = () => true } = kind
    return DBUtils.DBRowsToArray<DraftRow>(rows)
      .filter((row) => isDraft(row, asked) && meets(row, asked))
      .map((row) => ({
        id: `${name} ${String(row[draftKeyColumn(kind)])}`,
        kind,
        row,
        isQueued: row.missionStatus === MISSION_STATUS.WAITING,
      }))
  })
}

/**
 * Returns the reason why a draft can't be opened now, if there is one. For a draft made for another group, the phone
 * lacks the buildings and people to choose from.
 */
export const whyDraftCannotOpen = ({ kind, row }: Pick<Draft, 'kind' | 'row'>): string | false | undefined =>
  createOtherGroupCheck()(row) ? OTHER_GROUP_REASON : kind.whyCannotOpen?.(row)

export const countDrafts = async (): Promise<number> => (await readDrafts()).length

/** Deletes the given drafts, or none of them if one table fails. */
export function deleteDrafts(drafts: readonly Draft[]): Promise<void> {
  return runInTransaction(undefined, async (transaction) => {
    for (const kind of new Set(drafts.map((draft) => draft.kind))) {
      const key = draftKeyColumn(kind)
      const keys = drafts.filter((draft) => draft.kind === kind).map(({ row }) => row[key])
      await DBUtils.sql.delete(kind.table, { [key]: keys }, transaction)
    }
  })
}
