import { isFileFailure } from '@/app/objectStorage/failure'
import type { Report } from '@/sync/area'
import { noReport } from '@/sync/store'
import { deleteRefused, queueStep, sendSteps, submitAtOnce, type UnsentStep, unsentSteps } from '@/sync/tracking'
import { UserError } from '@/utils/userError'
import { housePlan } from './plan'
import type { HomeTrackingEntry, HomeProblemTrackingModel } from './records'

export type UnsentEntry = UnsentStep<HomeTrackingEntry>

type Answer = { HomeProblemTrackingModel: HomeProblemTrackingModel } | undefined

/** Sends an entry with its photos; what waits for a synchronisation stays where it is. */
export async function submitTracking(entry: HomeTrackingEntry): Promise<Answer> {
  if (!housePlan.kinds[Number(entry.HomeProblemTrackingType)]) return undefined
  try {
    return (await submitAtOnce(housePlan, entry, noReport)) as Answer
  } catch (error) {
    if (!isFileFailure(error)) throw error
    throw new UserError('上传图片失败', { cause: error })
  }
}

/** Keeps an entry for the next synchronisation; the phone's copy of its problem shows the effect at once. */
export const saveLocalTracking = (entry: HomeTrackingEntry): Promise<void> => queueStep(housePlan, entry)

/** Sends the entries that wait for it. */
export const uploadCustomerProblemsTracking = (progress: Report = noReport) => sendSteps(housePlan, progress)

export const unsentEntries = (CheckProblemID: string): Promise<UnsentEntry[]> =>
  unsentSteps<HomeTrackingEntry>(housePlan, CheckProblemID).catch(() => [])

export const deleteRefusedEntry = (entry: UnsentEntry) => deleteRefused(housePlan, entry)
