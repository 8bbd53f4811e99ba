import { serverAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { withStatusAfterWaitingSteps } from '@/sync/tracking'
import { sortedByCreateTime } from '@/utils'
import { HOUSE_PROBLEM_STATUS } from './actions'
import { houseTrackingPlan, HOUSE_PROBLEM_TABLE, HOUSE_TRACKING_TABLE } from './plan'
import { requestHouseProblem } from './problems'
import type { HomeCheckProblemModel, HomeProblemTrackingModel } from './records'
import { readUnsentHouseSteps, type UnsentHouseStep } from './tracking'

/** A problem with all its steps, the oldest first. */
export interface HouseRecord {
  /** Null when the phone no longer has the problem. `unsent` may still hold steps. */
  problem: HomeCheckProblemModel | null
  trackings: HomeProblemTrackingModel[]
  unsent: UnsentHouseStep[]
}

/** Reads a problem with its steps from the server, and adds the user's steps that aren't sent yet. */
export async function HomeCheckProblemGetSingle(HomeCheckProblemID: string): Promise<HouseRecord> {
  const { HomeCheckProblemModel: problem, HomeProblemTrackingList } = await requestHouseProblem(HomeCheckProblemID)
  const trackings = (HomeProblemTrackingList ?? []).map(({ HomeProblemTrackingModel }) => HomeProblemTrackingModel)
  return {
    // A waiting reply changes only an open problem: the server refuses it if another user was faster.
    problem:
      problem.Status === HOUSE_PROBLEM_STATUS.OPEN
        ? (await withStatusAfterWaitingSteps(houseTrackingPlan, [problem]))[0]!
        : problem,
    trackings: sortedByCreateTime(trackings),
    unsent: await readUnsentHouseSteps(HomeCheckProblemID),
  }
}

/** Reads a problem with its steps from the phone, also the user's steps that aren't sent yet. */
export async function storedHouseRecord(HomeCheckProblemID: string): Promise<HouseRecord> {
  const [problem] = await DBUtils.sql.select<HomeCheckProblemModel>(HOUSE_PROBLEM_TABLE, { HomeCheckProblemID })
  const [trackings, unsent] = await Promise.all([
    DBUtils.sql.select<HomeProblemTrackingModel>(HOUSE_TRACKING_TABLE, { CheckProblemID: HomeCheckProblemID }),
    readUnsentHouseSteps(HomeCheckProblemID),
  ])
  return { problem: problem ?? null, trackings: sortedByCreateTime(trackings), unsent }
}

/** Deletes a problem from the phone, but not its steps. */
export const removeStoredHouseProblem = (HomeCheckProblemID: string) =>
  DBUtils.sql.delete(houseTrackingPlan.problem.table, { HomeCheckProblemID })

/** Asks the server to pass a reply on to customer service once more. */
export const HomeCheckProblemSycnAgain = serverAction<string, boolean>('HomeCheckProblemSycnAgain')
