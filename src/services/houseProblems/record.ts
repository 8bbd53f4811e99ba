import { action } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { byTime } from '@/utils'
import { housePlan, PROBLEMS, TRACKINGS } from './plan'
import { getHouseBundle } from './problems'
import type { HomeCheckProblemModel, HomeProblemTrackingModel } from './records'
import { unsentEntries, type UnsentEntry } from './tracking'

/** A problem with all that happened to it, the oldest first. */
export interface HouseRecord {
  /** Null: it has left the phone, and what its user said to it is still here. */
  problem: HomeCheckProblemModel | null
  trackings: HomeProblemTrackingModel[]
  unsent: UnsentEntry[]
}

/** As the server has it. */
export async function HomeCheckProblemGetSingle(HomeCheckProblemID: string): Promise<HouseRecord> {
  const { HomeCheckProblemModel: problem, HomeProblemTrackingList } = await getHouseBundle(HomeCheckProblemID)
  const trackings = (HomeProblemTrackingList ?? []).map(({ HomeProblemTrackingModel }) => HomeProblemTrackingModel)
  return { problem, trackings: byTime(trackings), unsent: [] }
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
