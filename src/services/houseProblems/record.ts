import { action } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { byTime } from '@/utils'
import { housePlan, PROBLEMS, TRACKINGS } from './plan'
import { getHouseBundle } from './problems'
import type { HomeCheckProblemModel, HomeProblemTrackingModel } from './records'
import { unsentEntries, type UnsentEntry } from './tracking'

/** A problem with all its steps, the oldest first. */
export interface HouseRecord {
  /** Null when the problem is no longer on the phone. Unsent steps on it may still be. */
  problem: HomeCheckProblemModel | null
  trackings: HomeProblemTrackingModel[]
  unsent: UnsentEntry[]
}

/** Reads a problem with its steps from the server. */
export async function HomeCheckProblemGetSingle(HomeCheckProblemID: string): Promise<HouseRecord> {
  const { HomeCheckProblemModel: problem, HomeProblemTrackingList } = await getHouseBundle(HomeCheckProblemID)
  const trackings = (HomeProblemTrackingList ?? []).map(({ HomeProblemTrackingModel }) => HomeProblemTrackingModel)
  return { problem, trackings: byTime(trackings), unsent: [] }
}

/** Reads a problem with its steps from the phone, also the user's steps that aren't sent yet. */
export async function storedHouseRecord(HomeCheckProblemID: string): Promise<HouseRecord> {
  const [problem] = await DBUtils.sql.select<HomeCheckProblemModel>(PROBLEMS, { HomeCheckProblemID })
  const [trackings, unsent] = await Promise.all([
    DBUtils.sql.select<HomeProblemTrackingModel>(TRACKINGS, { CheckProblemID: HomeCheckProblemID }),
    unsentEntries(HomeCheckProblemID),
  ])
  return { problem: problem ?? null, trackings: byTime(trackings), unsent }
}

/** Deletes the phone's copy of a problem that another user has handled. */
export const removeStoredHouseProblem = (HomeCheckProblemID: string) =>
  DBUtils.sql.delete(housePlan.problem.table, { HomeCheckProblemID })

/** Asks the server to pass a reply on to customer service once more. */
export const HomeCheckProblemSycnAgain = action<string, boolean>('HomeCheckProblemSycnAgain')
