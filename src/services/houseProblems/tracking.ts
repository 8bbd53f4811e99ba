import { isFileUploadError } from '@/app/objectStorage/failure'
import type { ReportProgress } from '@/sync/area'
import { ignoreProgress } from '@/sync/store'
import {
  deleteRefusedTrackingStep,
  queueTrackingStep,
  sendWaitingTrackingSteps,
  submitTrackingStepAtOnce,
  type UnsentTrackingStep,
  readUnsentTrackingSteps,
} from '@/sync/tracking'
import { UserError } from '@/utils/userError'
import { houseTrackingPlan } from './plan'
import type { HomeTrackingEntry, HomeProblemTrackingModel } from './records'

export type UnsentHouseStep = UnsentTrackingStep<HomeTrackingEntry>

type Answer = { HomeProblemTrackingModel: HomeProblemTrackingModel } | undefined

/** Sends a step with its photos at once, even if earlier steps still wait for a synchronisation. */
export async function submitTracking(entry: HomeTrackingEntry): Promise<Answer> {
  if (!houseTrackingPlan.kinds[Number(entry.HomeProblemTrackingType)]) return undefined
  try {
    return (await submitTrackingStepAtOnce(houseTrackingPlan, entry, ignoreProgress)) as Answer
  } catch (error) {
    if (!isFileUploadError(error)) throw error
    throw new UserError('上传图片失败', { cause: error })
  }
}

/** Saves a step for the next synchronisation, and updates the status in the phone's copy of the problem. */
export const saveLocalTracking = (entry: HomeTrackingEntry): Promise<void> =>
  queueTrackingStep(houseTrackingPlan, entry)

/** Sends the steps on house problems that wait on the phone. */
export const uploadCustomerProblemsTracking = (progress: ReportProgress = ignoreProgress) =>
  sendWaitingTrackingSteps(houseTrackingPlan, progress)

export const readUnsentHouseSteps = (CheckProblemID: string): Promise<UnsentHouseStep[]> =>
  readUnsentTrackingSteps<HomeTrackingEntry>(houseTrackingPlan, CheckProblemID).catch(() => [])

export const deleteRefusedHouseStep = (entry: UnsentHouseStep) => deleteRefusedTrackingStep(houseTrackingPlan, entry)
