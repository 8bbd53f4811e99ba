import { shell } from '@shell'
import { DBUtils } from '@/db'
import { distinct, Utils } from '@/utils'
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
}

const TABLE = 't_sync_unfinished'

export const unfinishedSteps = () => DBUtils.sql.select<Unfinished>(TABLE)

export interface StepOutcome {
  step: SyncStep
  failure: StepFailure | null
}

/** Answers the failures. Records that could not be sent need no note: they are named where they lie. */
export async function noteOutcomes(outcomes: readonly StepOutcome[], isQuick = false): Promise<StepFailure[]> {
  const isSettled = ({ order, ...before }: Unfinished) =>
    outcomes.some(
      ({ step, failure }) =>
        step.order === order && (!isQuick || (!failure && (before.isQuick || !step.needsProjects))),
    )
  const missing = outcomes.flatMap(({ step: { order, name }, failure }) =>
    failure && !failure.records ? [{ order, name, reason: failure.reason, isQuick }] : [],
  )
  await shell
    .exclusive(TABLE, async () => {
      const before = (await unfinishedSteps()).filter((step) => !isSettled(step))
      await replaceTable(TABLE, distinct([...before, ...missing], 'order'))
    })
    .catch((error: unknown) => Utils.showErrorTips(error, 'noteOutcomes'))
  return outcomes.flatMap(({ failure }) => failure ?? [])
}
