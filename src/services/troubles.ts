import { DBUtils } from '@/db'
import { OTHER_GROUP_REASON, createOtherGroupCheck } from '@/sync/otherGroups'
import type { UnsentRecord } from '@/sync/queue'
import type { SyncStepFailure } from '@/sync/run'
import { type Area, loadApplicationAreas, type PageTarget, type UnsentWorkTable } from './areas'
import { loadDraftKinds, draftKeyColumn } from './drafts'

/** A failure in a synchronisation, as the user reads it. */
export interface SyncTrouble {
  title: string
  reason: string
  /** The user's unsent record that has failed. `photos`: how many photos would be deleted with it. */
  record?: { table: string; key: Record<string, unknown>; photos: number }
  /** The page on which the user can change or delete the record. */
  page?: PageTarget
}

interface LocalRecord {
  saveLocalTime: string | number
  missionStatus?: number
}

type RefusedRecord = LocalRecord & { label: string; refusal: string }

const tablesOf = (areas: readonly Area[]) =>
  new Map(
    areas.flatMap(({ unsentTables = {} }) => Object.entries(unsentTables)) as unknown as [
      string,
      UnsentWorkTable<LocalRecord>,
    ][],
  )

/** Returns the page that shows an unsent record: the one that its area names, otherwise the list of drafts. */
async function pageFor(table: string, row: LocalRecord): Promise<PageTarget | undefined> {
  const own = tablesOf(await loadApplicationAreas()).get(table)?.page
  if (own) return own(row)
  const { missionStatus } = row
  const [only, kind] = (await loadDraftKinds()).find(([, each]) => each.table === table) ?? []
  // Some kinds of drafts include queued records only if the query asks for their `missionStatus`.
  const asked = missionStatus === undefined ? {} : { missionStatus }
  if (!kind || kind.isDraft?.({ ...row }, asked as never) === false) return undefined
  const key = draftKeyColumn(kind)
  return { route: 'draftList', query: { only, [key]: (row as never)[key], ...asked } }
}

/**
 * Counts the photos and videos in a record, at any depth, that exist only on the phone. Some records hold them as
 * paths, which begin with "_" on the phone.
 */
function ownPhotos(part: unknown): number {
  if (typeof part !== 'object' || part === null) return 0
  if (Array.isArray(part) && typeof part[0] === 'string')
    return (part as string[]).filter((path) => path.startsWith('_')).length
  const { source, FileUrl } = part as { source?: unknown; FileUrl?: unknown }
  if (typeof source === 'string') return FileUrl ? 0 : 1
  return Object.values(part).reduce<number>((count, each) => count + ownPhotos(each), 0)
}

async function troubleOf(table: string, row: LocalRecord, title: string, reason: string): Promise<SyncTrouble> {
  const record = { table, key: { saveLocalTime: row.saveLocalTime }, photos: ownPhotos(row) }
  // Offers no page for a record of another group: the page would wrongly report that its subject was deleted.
  if (createOtherGroupCheck()(row)) return { title, reason: OTHER_GROUP_REASON, record }
  return { title, reason, record, page: await pageFor(table, row) }
}

const ofRecord = ({ table, row, label, reason }: UnsentRecord) =>
  table && row ? [troubleOf(table, row, label, reason || '还没有上传')] : []

/** Lists the records that the server has refused for good. They aren't sent again until their author acts. */
async function refusedRecords(): Promise<Promise<SyncTrouble>[]> {
  const tables = [...tablesOf(await loadApplicationAreas())].flatMap(([table, { refused }]) => (refused ? [table] : []))
  const rows = await Promise.all(tables.map((table) => DBUtils.sql.select<RefusedRecord>(table)))
  return rows.flatMap((refused, index) => refused.map((row) => troubleOf(tables[index]!, row, row.label, row.refusal)))
}

/** Joins steps that failed for the same reason into one entry. */
function ofSteps(failures: readonly SyncStepFailure[]): SyncTrouble[] {
  const names = new Map<string, string[]>()
  for (const { name, reason } of failures) names.set(reason, [...(names.get(reason) ?? []), name])
  return [...names].map(([reason, steps]) => ({ title: steps.join('、'), reason }))
}

/** Lists what failed in a synchronisation: the user's records first, then the steps. */
export async function findSyncTroubles(failures: readonly SyncStepFailure[]): Promise<SyncTrouble[]> {
  const records = [
    ...(await refusedRecords()),
    ...failures.flatMap((failure) => failure.records?.flatMap(ofRecord) ?? []),
  ]
  return [...(await Promise.all(records)), ...ofSteps(failures.filter((failure) => !failure.records))]
}

/** Leaves out failures whose records have been sent or deleted since. */
export async function withoutSolvedTroubles(troubles: readonly SyncTrouble[]): Promise<SyncTrouble[]> {
  const present = await Promise.all(
    troubles.map(async ({ record }) => !record || (await DBUtils.sql.select(record.table, record.key)).length > 0),
  )
  return troubles.filter((_, index) => present[index])
}
