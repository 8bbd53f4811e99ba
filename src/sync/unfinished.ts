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

const change = (work: (steps: Unfinished[]) => Unfinished[]) =>
  shell.exclusive(TABLE, async () => replaceTable(TABLE, work(await stored()))).catch(logged('noteOutcomes'))

/** Names what is about to be brought, for a phone that stops meanwhile. */
export async function noteBegun(steps: readonly SyncStep[]): Promise<void> {
  const begunBy = newSaveTime()
  session(BEGUN, [...begun(), begunBy])
  const added = steps.map(({ order, name }) => ({ order, name, reason: '上次同步中断', isQuick: false, begunBy }))
  await change((before) => [...before, ...added])
}

export interface StepOutcome {
  step: SyncStep
  failure: StepFailure | null
}

/** Answers the failures. Records that could not be sent need no note: they are named where they lie. */
export async function noteOutcomes(outcomes: readonly StepOutcome[], isQuick = false): Promise<StepFailure[]> {
  const isSettled = (before: Unfinished) =>
    outcomes.some(
      ({ step, failure }) =>
        step.order === before.order && (!isQuick || before.isQuick || (!failure && step.quick && !step.needsProjects)),
    )
  const missing = outcomes.flatMap(({ step: { order, name }, failure }) =>
    failure && !failure.records ? [{ order, name, reason: failure.reason, isQuick, begunBy: null }] : [],
  )
  await change((before) => [...before.filter((step) => !isSettled(step)), ...missing])
  return outcomes.flatMap(({ failure }) => failure ?? [])
}
