import type { PhotoRecord } from '@/native/photos/records'
import type { ReportProgress } from '@/sync/area'
import { noteAcceptedRecordChanges } from '@/sync/changedHere'
import { numberedImageRecords, sendPhotos } from '@/sync/photos'
import { sendRecordExclusively } from '@/sync/queue'
import { ignoreProgress } from '@/sync/store'
import {
  assertTrackingStepNotLate,
  deleteRefusedTrackingStep,
  queueTrackingStep,
  sendEarlierTrackingSteps,
  sendWaitingTrackingSteps,
  createTrackingStepQueue,
  submitTrackingStep,
  readUnsentTrackingSteps,
} from '@/sync/tracking'
import { PROBLEM_STEP, type ProblemStepKind } from './actions'
import { deleteSentProblemDraftsAndPhotos } from './leftovers'
import { problemTrackingPlan } from './plan'
import type { ProblemStepResponse } from './records'

/** A step on a problem, as a form creates it. */
export interface LocalProblemStep {
  /** By this key the server recognises the step when it is sent again. */
  saveLocalTime: string
  CheckProblemID: string
  /** The type of the step. A text if the form has read it from the address of its page. */
  ProblemTrackingType: ProblemStepKind | `${ProblemStepKind}`
  Content: string
  pics: PhotoRecord[]
  /** The id of the last event that the author had seen. Not sent to the server. */
  seen?: string
}

/** The step as the server has stored it; undefined for a kind that can't be sent this way. */
type Answer = ProblemStepResponse | undefined

export const ProblemTrackingService = {
  queue: createTrackingStepQueue(problemTrackingPlan),

  /** Sends a step with its photos, after the earlier steps on the problem that still wait. */
  async submitTracking(step: LocalProblemStep, report: ReportProgress = ignoreProgress): Promise<Answer> {
    if (!problemTrackingPlan.kinds[Number(step.ProblemTrackingType)]) return undefined
    const answer = await submitTrackingStep(problemTrackingPlan, step, report)
    await deleteSentProblemDraftsAndPhotos([{ pics: step.pics }])
    return answer as ProblemStepResponse
  },

  /** Sends a step, which may also be a closing. Doesn't update the phone's copies. */
  async submitOnline({
    saveLocalTime,
    CheckProblemID,
    Content,
    ProblemTrackingType,
    pics,
    seen,
  }: LocalProblemStep): Promise<void> {
    const kind = problemTrackingPlan.kinds[Number(ProblemTrackingType)]
    const ProblemTrackingModel = {
      CheckProblemID,
      Content,
      // A closing is sent with the number of an approval. The server still records a closing.
      ProblemTrackingType: kind ? String(ProblemTrackingType) : PROBLEM_STEP.AGREE,
    }
    await sendEarlierTrackingSteps(problemTrackingPlan, ProblemTrackingModel)
    await sendRecordExclusively({ saveLocalTime }, async (post) => {
      const ProblemTrackingImgList = numberedImageRecords(await sendPhotos(pics, ignoreProgress))
      await assertTrackingStepNotLate(problemTrackingPlan, ProblemTrackingModel, seen)
      await post(kind?.action ?? 'CheckProblemCloseProblem', { ProblemTrackingModel, ProblemTrackingImgList })
      noteAcceptedRecordChanges(CheckProblemID)
    })
    await deleteSentProblemDraftsAndPhotos([{ pics }])
  },

  /** Saves a step for the next synchronisation, and updates the status in the phone's copy of the problem. */
  saveLocalTracking: (step: LocalProblemStep): Promise<void> => queueTrackingStep(problemTrackingPlan, step),

  uploadProblemTracking: (report: ReportProgress = ignoreProgress): Promise<void> =>
    sendWaitingTrackingSteps(problemTrackingPlan, report),

  unsentSteps: (CheckProblemID: string) =>
    readUnsentTrackingSteps<LocalProblemStep>(problemTrackingPlan, CheckProblemID),

  deleteRefusedStep: (step: LocalProblemStep) => deleteRefusedTrackingStep(problemTrackingPlan, step),
}
