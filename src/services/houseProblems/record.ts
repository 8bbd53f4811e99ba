import { logFailure } from '@/app/failureLog'
import { action } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { withWaitingSteps } from '@/sync/tracking'
import { byTime } from '@/utils'
import { HOUSE_STATUS } from './actions'
import { housePlan, PROBLEMS, TRACKINGS } from './plan'
import { getHouseBundle, refreshHouseCopy } from './problems'
import type { HomeCheckProblemModel, HomeProblemTrackingModel } from './records'
import { unsentEntries, type UnsentEntry } from './tracking'

/** A problem with all that happened to it, the oldest first. */
export interface HouseRecord {
  /** Null: it has left the phone, and what its user said to it is still here. */
  problem: HomeCheckProblemModel | null
  trackings: HomeProblemTrackingModel[]
  unsent: UnsentEntry[]
}

/** A record that was read before, with what still waits on this phone: nobody is asked for an answer that he has given. */
export async function continuedHouseRecord({
  problem,
  trackings,
}: Pick<HouseRecord, 'problem' | 'trackings'>): Promise<HouseRecord> {
  const isOpen = Number(problem?.Status) === HOUSE_STATUS.OPEN
  const [shown = problem] = isOpen ? await withWaitingSteps(housePlan, [problem!]) : []
  return { problem: shown, trackings, unsent: await unsentEntries(problem?.HomeCheckProblemID ?? '') }
}

/** As the server has it; the phone's copy is brought up to date with it. */
export async function HomeCheckProblemGetSingle(HomeCheckProblemID: string): Promise<HouseRecord> {
  const bundle = await getHouseBundle(HomeCheckProblemID)
  await refreshHouseCopy(bundle).catch(logFailure)
  const trackings = (bundle.HomeProblemTrackingList ?? []).map(
    ({ HomeProblemTrackingModel }) => HomeProblemTrackingModel,
  )
  return continuedHouseRecord({ problem: bundle.HomeCheckProblemModel, trackings: byTime(trackings) })
}

/** As the last synchronisation brought it, with what still waits on this phone. */
export async function storedHouseRecord(HomeCheckProblemID: string): Promise<HouseRecord> {
  const [problem] = await DBUtils.sql.select<HomeCheckProblemModel>(PROBLEMS, { HomeCheckProblemID })
  const [trackings, unsent] = await Promise.all([
    DBUtils.sql.select<HomeProblemTrackingModel>(TRACKINGS, { CheckProblemID: HomeCheckProblemID }),
    unsentEntries(HomeCheckProblemID),
  ])
  return { problem: problem ?? null, trackings: byTime(trackings), unsent }
}

/** Somebody else has handled it, and the user doesn't want to see it any more. */
export const removeStoredHouseProblem = (HomeCheckProblemID: string) =>
  DBUtils.sql.delete(housePlan.problem.table, { HomeCheckProblemID })

/** Asks the server to push a reply to customer service once more. */
export const HomeCheckProblemSycnAgain = action<string, boolean>('HomeCheckProblemSycnAgain')
