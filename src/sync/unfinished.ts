import { shell } from '@shell'
import { DBUtils } from '@/db'
import { session } from '@/native/stores'
import { distinct, logAndReturn } from '@/utils'
import { newSaveLocalTime } from '@/utils/saveTime'
import type { SyncStep } from './area'
import type { SyncStepFailure } from './run'
import { replaceTableRows } from './store'

/** A step that a synchronisation has not finished. It is listed until another synchronisation finishes it. */
interface Unfinished {
  order: number
  name: string
  reason: string
  /** The step ran in a quick synchronisation, for the current project only. */
  isQuick: boolean
  /**
   * The synchronisation that began the step. If the application is restarted before the step ends, the step counts as
   * interrupted.
   */
  begunBy?: string | null
}

const TABLE = 't_sync_unfinished'
/** Session key: the synchronisations begun since the application was started. */
const BEGUN = 'begunSynchronisations'

const begun = () => session<string[]>(BEGUN) ?? []
const stored = () => DBUtils.sql.select<Unfinished>(TABLE)

export const readUnfinishedSyncSteps = async () =>
  distinct(
    (await stored()).filter(({ begunBy }) => !begunBy || !begun().includes(begunBy)),
    'order',
  )

const change = (work: (steps: Unfinished[]) => Unfinished[]) =>
  shell
    .runExclusively(TABLE, async () => replaceTableRows(TABLE, work(await stored())))
    .catch(logAndReturn('noteOutcomes'))

/** Notes the steps that are about to run. If the phone stops meanwhile, they are listed as interrupted. */
export async function noteBegunSyncSteps(steps: readonly SyncStep[]): Promise<void> {
  const begunBy = newSaveLocalTime()
  session(BEGUN, [...begun(), begunBy])
  const added = steps.map(({ order, name }) => ({ order, name, reason: '上次同步中断', isQuick: false, begunBy }))
  await change((before) => [...before, ...added])
}

export interface SyncStepOutcome {
  step: SyncStep
  failure: SyncStepFailure | null
}

/**
 * Saves which steps have failed, except those with unsent records, which are listed on their own. Returns all failures.
 */
export async function noteSyncStepOutcomes(
  outcomes: readonly SyncStepOutcome[],
  isQuick = false,
): Promise<SyncStepFailure[]> {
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
