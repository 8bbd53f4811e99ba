import { DBUtils } from '@/db'
import { OF_OTHER_GROUP, ofOtherGroup } from '@/sync/otherGroups'
import type { UnsentRecord } from '@/sync/queue'
import type { StepFailure } from '@/sync/run'
import { type Area, loadAreas, type Opening, type WorkTable } from './areas'
import { draftKinds, keyOf } from './drafts'

/** Something that a synchronisation could not do. */
export interface Trouble {
  title: string
  reason: string
  /** The user's own record, still on the phone. */
  record?: { table: string; key: Record<string, unknown>; photos: number }
  /** The page on which it can be changed or deleted. */
  page?: Opening
}

interface LocalRecord {
  saveLocalTime: string | number
  missionStatus?: number
}

type RefusedRecord = LocalRecord & { label: string; refusal: string }

const tablesOf = (areas: readonly Area[]) =>
  new Map(areas.flatMap(({ work = {} }) => Object.entries(work)) as unknown as [string, WorkTable<LocalRecord>][])

/** A queued record stands among the drafts of its business, unless its area knows a better page. */
async function pageFor(table: string, row: LocalRecord): Promise<Opening | undefined> {
  const own = tablesOf(await loadAreas()).get(table)?.page
  if (own) return own(row)
  const { missionStatus } = row
  const [only, kind] = (await draftKinds()).find(([, each]) => each.table === table) ?? []
  // Some groups list what waits only for who asks for its state.
  const asked = missionStatus === undefined ? {} : { missionStatus }
  if (!kind || kind.isDraft?.({ ...row }, asked as never) === false) return undefined
  const key = keyOf(kind)
  return { route: 'draftList', query: { only, [key]: (row as never)[key], ...asked } }
}

/** Photos and videos that only the phone has, wherever they stand in a record. Some records list them by their paths. */
function ownPhotos(part: unknown): number {
  if (typeof part !== 'object' || part === null) return 0
  if (Array.isArray(part) && typeof part[0] === 'string')
    return (part as string[]).filter((path) => path.startsWith('_')).length
  const { source, FileUrl } = part as { source?: unknown; FileUrl?: unknown }
  if (typeof source === 'string') return FileUrl ? 0 : 1
  return Object.values(part).reduce<number>((count, each) => count + ownPhotos(each), 0)
}

async function troubleOf(table: string, row: LocalRecord, title: string, reason: string): Promise<Trouble> {
  const record = { table, key: { saveLocalTime: row.saveLocalTime }, photos: ownPhotos(row) }
  // Its page would say that what it is about was deleted: this group doesn't know it.
  if (ofOtherGroup()(row)) return { title, reason: OF_OTHER_GROUP, record }
  return { title, reason, record, page: await pageFor(table, row) }
}

const ofRecord = ({ table, row, label, reason }: UnsentRecord) =>
  table && row ? [troubleOf(table, row, label, reason || '尚未发送')] : []

/** Steps that the server has turned down for good have left their queue, and wait for their author. */
async function refusedRecords(): Promise<Promise<Trouble>[]> {
  const tables = [...tablesOf(await loadAreas())].flatMap(([table, { refused }]) => (refused ? [table] : []))
  const rows = await Promise.all(tables.map((table) => DBUtils.sql.select<RefusedRecord>(table)))
  return rows.flatMap((refused, index) => refused.map((row) => troubleOf(tables[index]!, row, row.label, row.refusal)))
}

/** Steps that failed for one reason make one entry. */
function ofSteps(failures: readonly StepFailure[]): Trouble[] {
  const names = new Map<string, string[]>()
  for (const { name, reason } of failures) names.set(reason, [...(names.get(reason) ?? []), name])
  return [...names].map(([reason, steps]) => ({ title: steps.join('、'), reason }))
}

/** What failed, the user's own records first. */
export async function findTroubles(failures: readonly StepFailure[]): Promise<Trouble[]> {
  const records = [
    ...(await refusedRecords()),
    ...failures.flatMap((failure) => failure.records?.flatMap(ofRecord) ?? []),
  ]
  return [...(await Promise.all(records)), ...ofSteps(failures.filter((failure) => !failure.records))]
}

/** Without the records that have been sent or deleted since. */
export async function stillThere(troubles: readonly Trouble[]): Promise<Trouble[]> {
  const present = await Promise.all(
    troubles.map(async ({ record }) => !record || (await DBUtils.sql.select(record.table, record.key)).length > 0),
  )
  return troubles.filter((_, index) => present[index])
}
