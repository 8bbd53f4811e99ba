import { isFileFailure } from '@/app/objectStorage/failure'
import type { Report } from '@/sync/area'
import { noReport } from '@/sync/store'
import { deleteRefused, queueStep, sendSteps, submitAtOnce, type UnsentStep, unsentSteps } from '@/sync/tracking'
import { UserError } from '@/utils/userError'
import { housePlan } from './plan'
import type { HomeTrackingEntry, HomeProblemTrackingModel } from './records'

export type UnsentEntry = UnsentStep<HomeTrackingEntry>

type Answer = { HomeProblemTrackingModel: HomeProblemTrackingModel } | undefined

/** Sends a step with its photos at once, even if earlier steps still wait for a synchronisation. */
export async function submitTracking(entry: HomeTrackingEntry): Promise<Answer> {
  if (!housePlan.kinds[Number(entry.HomeProblemTrackingType)]) return undefined
  try {
    return (await submitAtOnce(housePlan, entry, noReport)) as Answer
  } catch (error) {
    if (!isFileFailure(error)) throw error
    throw new UserError('上传图片失败', { cause: error })
  }
}

/** Saves a step for the next synchronisation. The phone's copy of the problem shows the new status at once. */
export const saveLocalTracking = (entry: HomeTrackingEntry): Promise<void> => queueStep(housePlan, entry)

/** Sends the steps on house problems that wait on the phone. */
export const uploadCustomerProblemsTracking = (progress: Report = noReport) => sendSteps(housePlan, progress)

export const unsentEntries = (CheckProblemID: string): Promise<UnsentEntry[]> =>
  unsentSteps<HomeTrackingEntry>(housePlan, CheckProblemID).catch(() => [])

export const deleteRefusedEntry = (entry: UnsentEntry) => deleteRefused(housePlan, entry)
