import type { PhotoRecord } from '@/native/photos/records'
import type { Report } from '@/sync/area'
import { noteChanged } from '@/sync/changedHere'
import { imagesOf, sendPhotos } from '@/sync/photos'
import { sendAlone } from '@/sync/queue'
import { noReport } from '@/sync/store'
import {
  assertStepSeen,
  deleteRefused,
  queueStep,
  sendEarlier,
  sendSteps,
  stepQueue,
  submitStep,
  unsentSteps,
} from '@/sync/tracking'
import { STEP, type StepKind } from './actions'
import { clearLeftovers } from './leftovers'
import { stepPlan } from './plan'
import type { AnsweredStep } from './records'

/** A step as a form builds it. */
export interface LocalStep {
  /** Made when the form opens, and kept through every attempt. */
  saveLocalTime: string
  CheckProblemID: string
  /** A form keeps it as the text that its address names. */
  ProblemTrackingType: StepKind | `${StepKind}`
  Content: string
  pics: PhotoRecord[]
  /** See `TrackingStep`. */
  seen?: string
}

/** What the server has made of a step; nothing for a kind that doesn't travel this way. */
type Answer = AnsweredStep | undefined

export const ProblemTrackingService = {
  queue: stepQueue(stepPlan),

  /**
   * Sends a step with its photos, behind those of the same problem that still wait. Fails with the server's refusal,
   * whose `State` is 8 when somebody else was faster.
   */
  async submitTracking(step: LocalStep, report: Report = noReport): Promise<Answer> {
    if (!stepPlan.kinds[Number(step.ProblemTrackingType)]) return undefined
    const answer = await submitStep(stepPlan, step, report)
    await clearLeftovers([{ pics: step.pics }])
    return answer as AnsweredStep
  },

  /** The same where there is a network, and for closing, too. The phone's copies learn of it with their next download. */
  async submitOnline({
    saveLocalTime,
    CheckProblemID,
    Content,
    ProblemTrackingType,
    pics,
    seen,
  }: LocalStep): Promise<void> {
    const kind = stepPlan.kinds[Number(ProblemTrackingType)]
    const ProblemTrackingModel = {
      CheckProblemID,
      Content,
      // The server expects a closing under the number of an agreement, and records it as what it is.
      ProblemTrackingType: kind ? String(ProblemTrackingType) : STEP.AGREE,
    }
    await sendEarlier(stepPlan, ProblemTrackingModel)
    await sendAlone({ saveLocalTime }, async (post) => {
      const ProblemTrackingImgList = imagesOf(await sendPhotos(pics, noReport))
      await assertStepSeen(stepPlan, ProblemTrackingModel, seen)
      await post(kind?.action ?? 'CheckProblemCloseProblem', { ProblemTrackingModel, ProblemTrackingImgList })
      noteChanged(CheckProblemID)
    })
    await clearLeftovers([{ pics }])
  },

  /** Keeps a step for the next synchronisation. The phone's copy of the problem shows its effect at once. */
  saveLocalTracking: (step: LocalStep): Promise<void> => queueStep(stepPlan, step),

  uploadProblemTracking: (report: Report = noReport): Promise<void> => sendSteps(stepPlan, report),

  unsentSteps: (CheckProblemID: string) => unsentSteps<LocalStep>(stepPlan, CheckProblemID),

  deleteRefusedStep: (step: LocalStep) => deleteRefused(stepPlan, step),
}
