import { shell } from '@shell'
import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import { MISSION_STATUS } from '@/sync/missionStatus'
import { OF_OTHER_GROUP, ofOtherGroup } from '@/sync/otherGroups'
import { Utils } from '@/utils'
import { type DraftKind, loadAreas } from './areas'

export type DraftRow = Record<string, unknown>

export interface Draft {
  /** Unlike all others. */
  id: string
  kind: DraftKind<DraftRow>
  row: DraftRow
  /** It is complete and goes to the server with the next synchronisation. */
  isQueued: boolean
}

export const keyOf = ({ key = 'saveLocalTime' }: Pick<DraftKind<never>, 'key'>) => key

/** In the order in which they are listed, each with the name under which pages ask for it alone. */
export async function draftKinds(): Promise<[name: string, kind: DraftKind<DraftRow>][]> {
  const kinds = (await loadAreas()).flatMap(({ drafts = {} }) => Object.entries(drafts))
  return (kinds as unknown as [string, DraftKind<DraftRow>][]).sort(([, one], [, other]) => one.order - other.order)
}

/** A name that the table doesn't have finds nothing. */
const meets = (row: DraftRow, asked: Record<string, string>) =>
  Object.entries(asked).every(([column, text]) => Object.hasOwn(row, column) && String(row[column]) === text)

/** All drafts, or those of one kind that meet the given values. A table that can't be read keeps back no other. */
export async function readDrafts(only?: string, asked: Record<string, string> = {}): Promise<Draft[]> {
  const wanted = (await draftKinds()).filter(([name]) => !only || name === only)
  const results = await shell.database.run(
    wanted.map(([, { table }]) => ({ sql: `SELECT * FROM ${table}` })),
    { each: true },
  )
  return results.flatMap(({ rows, error }, place) => {
    if (error) Utils.showErrorTips(error, 'readDrafts')
    const [name, kind] = wanted[place]!
    const { isDraft = () => true } = kind
    return DBUtils.DBRowsToArray<DraftRow>(rows)
      .filter((row) => isDraft(row, asked) && meets(row, asked))
      .map((row) => ({
        id: `${name} ${String(row[keyOf(kind)])}`,
        kind,
        row,
        isQueued: row.missionStatus === MISSION_STATUS.WAITING,
      }))
  })
}

/** Why a draft can't be opened now. For one of another group the phone has neither places nor people to choose. */
export const whyClosed = ({ kind, row }: Pick<Draft, 'kind' | 'row'>): string | false | undefined =>
  ofOtherGroup()(row) ? OF_OTHER_GROUP : kind.closed?.(row)

export const countDrafts = async (): Promise<number> => (await readDrafts()).length

/** All of them go, or none. */
export function deleteDrafts(drafts: readonly Draft[]): Promise<void> {
  return within(undefined, async (transaction) => {
    for (const kind of new Set(drafts.map((draft) => draft.kind))) {
      const key = keyOf(kind)
      const keys = drafts.filter((draft) => draft.kind === kind).map(({ row }) => row[key])
      await DBUtils.sql.delete(kind.table, { [key]: keys }, transaction)
    }
  })
}
