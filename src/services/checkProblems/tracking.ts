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

/** A step on a problem, as a form creates it. */
export interface LocalStep {
  /** Made when the form opens and never changed, so that the server stores the step only once. */
  saveLocalTime: string
  CheckProblemID: string
  /** A text when the form has read the number from its page's address. */
  ProblemTrackingType: StepKind | `${StepKind}`
  Content: string
  pics: PhotoRecord[]
  /** The last step by others that the user had seen. It is not sent to the server. */
  seen?: string
}

/** The step as the server has stored it; undefined for a kind that can't be sent this way. */
type Answer = AnsweredStep | undefined

export const ProblemTrackingService = {
  queue: stepQueue(stepPlan),

  /**
   * Sends a step with its photos, after the earlier steps on the problem that still wait. Throws the server's refusal,
   * whose `State` is 8 when another user was faster.
   */
  async submitTracking(step: LocalStep, report: Report = noReport): Promise<Answer> {
    if (!stepPlan.kinds[Number(step.ProblemTrackingType)]) return undefined
    const answer = await submitStep(stepPlan, step, report)
    await clearLeftovers([{ pics: step.pics }])
    return answer as AnsweredStep
  },

  /** Sends a step of any kind, also a closing. The phone's copies change only with the next download. */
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
      // A closing is sent with the number of an approval. The server still records a closing.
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

  /** Saves a step for the next synchronisation. The phone's copy of the problem shows the new status at once. */
  saveLocalTracking: (step: LocalStep): Promise<void> => queueStep(stepPlan, step),

  uploadProblemTracking: (report: Report = noReport): Promise<void> => sendSteps(stepPlan, report),

  unsentSteps: (CheckProblemID: string) => unsentSteps<LocalStep>(stepPlan, CheckProblemID),

  deleteRefusedStep: (step: LocalStep) => deleteRefused(stepPlan, step),
}
