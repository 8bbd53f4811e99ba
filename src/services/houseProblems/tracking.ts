import { isFileFailure } from '@/app/objectStorage/failure'
import { DBUtils } from '@/db'
import { releaseFiles } from '@/native/photos/owners'
import type { Report } from '@/sync/area'
import { noReport } from '@/sync/store'
import { queueStep, sendSteps, submitAtOnce } from '@/sync/tracking'
import { UserError } from '@/utils/userError'
import { housePlan } from './plan'
import type { HomeTrackingEntry, HomeProblemTrackingModel } from './records'

/** An entry that customer service doesn't know, or never will. */
export interface UnsentEntry extends HomeTrackingEntry {
  /** Why the server turned it down; without it the entry still waits. */
  refusal?: string
}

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

/** The refused ones first, then those that wait. */
export async function unsentEntries(CheckProblemID: string): Promise<UnsentEntry[]> {
  const tables = [housePlan.refused, housePlan.queue]
  return (
    await Promise.all(tables.map((table) => DBUtils.sql.select<UnsentEntry>(table, { CheckProblemID }).catch(() => [])))
  ).flat()
}

/** Their text and photos are kept until their author wants them gone. */
export async function deleteRefusedEntry({ saveLocalTime, pics }: UnsentEntry): Promise<void> {
  await DBUtils.sql.delete(housePlan.refused, { saveLocalTime })
  await releaseFiles(pics)
}
