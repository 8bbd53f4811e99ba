import { DBUtils } from '@/db'
import type { PhotoRecord } from '@/native/photos/records'
import { releasePhotos } from '@/native/photos/owners'
import type { Report } from '@/sync/area'
import { noReport } from '@/sync/store'
import { queueStep, sendSteps, submitStep } from '@/sync/tracking'
import type { StepKind } from './actions'
import { clearLeftovers } from './leftovers'
import { stepPlan } from './plan'

/** A step as a form builds it. */
export interface LocalStep {
  /** Made when the form opens, and kept through every attempt. */
  saveLocalTime: string
  CheckProblemID: string
  ProblemTrackingType: StepKind
  Content: string
  pics: PhotoRecord[]
}

/** A step that has not become part of the record, or never will. */
export interface UnsentStep extends LocalStep {
  /** Why the server turned it down; without it the step still waits. */
  refusal?: string
}

async function unsentSteps(CheckProblemID: string): Promise<UnsentStep[]> {
  const tables = [stepPlan.refused, stepPlan.queue]
  return (await Promise.all(tables.map((table) => DBUtils.sql.select<UnsentStep>(table, { CheckProblemID })))).flat()
}

export const ProblemTrackingService = {
  queue: { table: stepPlan.queue },

  /**
   * Sends a step with its photos, behind those of the same problem that still wait. Fails with the server's refusal,
   * whose `State` is 8 when somebody else was faster.
   */
  async submitTracking(step: LocalStep, report: Report = noReport): Promise<void> {
    await submitStep(stepPlan, step, report)
    await clearLeftovers([{ pics: step.pics }])
  },

  /** Keeps a step for the next synchronisation. The phone's copy of the problem shows its effect at once. */
  saveLocalTracking: (step: LocalStep): Promise<void> => queueStep(stepPlan, step),

  uploadProblemTracking: (report: Report = noReport): Promise<void> => sendSteps(stepPlan, report),

  /** What the user did to the problem and others don't know: refused steps first, then those that wait. */
  unsentSteps,

  /** Their text and photos are kept until their author wants them gone. */
  async deleteRefusedStep({ saveLocalTime, pics }: UnsentStep): Promise<void> {
    await DBUtils.sql.delete(stepPlan.refused, { saveLocalTime })
    await releasePhotos(pics)
  },
}
