import { DBUtils } from '@/db'
import { type DraftName, draftKinds } from '@/services/drafts'
import type { UnsentRecord } from '@/sync/queue'
import type { StepFailure } from '@/sync/run'
import type { QueryValue } from '@/utils/addresses'

/** Something that a synchronisation could not do. */
export interface Trouble {
  title: string
  reason: string
  /** The user's own record, still on the phone. */
  record?: { table: string; key: Record<string, unknown> }
  /** The page on which it can be changed or deleted. */
  page?: { route: string; query: Record<string, QueryValue> }
}

interface LocalRecord {
  saveLocalTime: string | number
  CheckProblemID?: string
  IsPass?: boolean | null
}

/** Steps that the server has turned down for good leave their queue, and wait here for their author. */
const REFUSED = 't_local_refused_tracking'

const kindOf = (table: string) =>
  (Object.keys(draftKinds) as DraftName[]).find((name) => draftKinds[name].table === table)

function pageFor(table: string, { saveLocalTime, CheckProblemID, IsPass }: LocalRecord): Trouble['page'] {
  if (CheckProblemID) return { route: 'checkProblemDetail', query: { id: CheckProblemID } }
  const only = kindOf(table)
  // Verdicts on an acceptance are no drafts, and no page lists them.
  if (!only || typeof IsPass === 'boolean') return undefined
  // Progress reports that wait are listed only for who asks for their state.
  const state = table === draftKinds.getProgressDraft.table && { missionStatus: 200 }
  return { route: 'draftList', query: { only, saveLocalTime, ...state } }
}

function troubleOf(table: string, row: LocalRecord, title: string, reason: string): Trouble {
  return { title, reason, record: { table, key: { saveLocalTime: row.saveLocalTime } }, page: pageFor(table, row) }
}

const ofRecord = ({ table, row, label, reason }: UnsentRecord) =>
  (table && row ? [troubleOf(table, row, label, reason || '尚未发送')] : [])

/** Steps that failed for one reason make one entry. */
function ofSteps(failures: readonly StepFailure[]): Trouble[] {
  const names = new Map<string, string[]>()
  for (const { name, reason } of failures) names.set(reason, [...(names.get(reason) ?? []), name])
  return [...names].map(([reason, steps]) => ({ title: steps.join('、'), reason }))
}

/** What failed, the user's own records first. */
export async function findTroubles(failures: readonly StepFailure[]): Promise<Trouble[]> {
  const refused = await DBUtils.sql.select<LocalRecord & { Content?: string; refusal: string }>(REFUSED)
  return [
    ...refused.map((row) => troubleOf(REFUSED, row, row.Content || '跟踪记录', row.refusal)),
    ...failures.flatMap(({ records }) => records?.flatMap(ofRecord) ?? []),
    ...ofSteps(failures.filter(({ records }) => !records)),
  ]
}

/** Without the records that have been sent or deleted since. */
export async function stillThere(troubles: readonly Trouble[]): Promise<Trouble[]> {
  const present = await Promise.all(troubles.map(async ({ record }) =>
    !record || (await DBUtils.sql.select(record.table, record.key)).length > 0))
  return troubles.filter((_, index) => present[index])
}

export const deleteRecord = ({ table, key }: NonNullable<Trouble['record']>) => DBUtils.sql.delete(table, key)
