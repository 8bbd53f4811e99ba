import { shell } from '@shell'
import { DBUtils } from '@/db'
import { session } from '@/native/stores'
import { distinct, logged } from '@/utils'
import { newSaveTime } from '@/utils/saveTime'
import type { SyncStep } from './area'
import type { StepFailure } from './run'
import { replaceTable } from './store'

/** What a synchronisation could not bring. It stays named until another one has brought it. */
interface Unfinished {
  order: number
  name: string
  reason: string
  /** Only the current project was asked for. */
  isQuick: boolean
  /** The synchronisation that has begun it. Once that runs no more, the phone has stopped under it. */
  begunBy?: string | null
}

const TABLE = 't_sync_unfinished'
/** Those that this run of the application has begun. */
const BEGUN = 'begunSynchronisations'

const begun = () => session<string[]>(BEGUN) ?? []
const stored = () => DBUtils.sql.select<Unfinished>(TABLE)

export const unfinishedSteps = async () =>
  distinct(
    (await stored()).filter(({ begunBy }) => !begunBy || !begun().includes(begunBy)),
    'order',
  )

/** The phone has stopped before the step was done. */
export const wasInterrupted = async ({ order }: SyncStep) =>
  (await unfinishedSteps()).some((step) => step.order === order && step.begunBy)

const change = (work: (steps: Unfinished[]) => Unfinished[]) =>
  shell.exclusive(TABLE, async () => replaceTable(TABLE, work(await stored()))).catch(logged('noteOutcomes'))

/** Names what is about to be brought, for a phone that stops meanwhile. Answers by which name that ends. */
export async function noteBegun(steps: readonly SyncStep[], isQuick = false): Promise<string> {
  const begunBy = newSaveTime()
  session(BEGUN, [...begun(), begunBy])
  const added = steps.map(({ order, name }) => ({ order, name, reason: '上次同步中断', isQuick, begunBy }))
  await change((before) => [...before, ...added])
  return begunBy
}

export interface StepOutcome {
  step: SyncStep
  failure: StepFailure | null
}

/** Answers the failures. Records that could not be sent need no note: they are named where they lie. */
export async function noteOutcomes(
  outcomes: readonly StepOutcome[],
  { isQuick = false, ended }: { isQuick?: boolean; ended?: string } = {},
): Promise<StepFailure[]> {
  const isSettled = ({ order, begunBy, ...before }: Unfinished) =>
    (ended && begunBy === ended) ||
    outcomes.some(
      ({ step, failure }) =>
        step.order === order &&
        (!isQuick || (before.isQuick && !begunBy) || (!failure && (before.isQuick || !step.needsProjects))),
    )
  const missing = outcomes.flatMap(({ step: { order, name }, failure }) =>
    failure && !failure.records ? [{ order, name, reason: failure.reason, isQuick, begunBy: null }] : [],
  )
  await change((before) => [...before.filter((step) => !isSettled(step)), ...missing])
  return outcomes.flatMap(({ failure }) => failure ?? [])
}
