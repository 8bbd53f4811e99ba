import { action, request } from '@/app/request/actions'
import { DBUtils } from '@/db'
import type { Report } from '@/sync/area'
import { type DownloadContent, downloadChanges } from '@/sync/download'
import { withWaitingSteps } from '@/sync/tracking'
import { Utils } from '@/utils'
import { housePlan, PROBLEMS, TRACKINGS } from './plan'
import type { HouseBundle } from './records'

const UPDATED = 'UpdateTime'

export const getHouseBundle = action<string, HouseBundle>('HomeCheckProblemGetSingle')

async function storeBundles(bundles: HouseBundle[]): Promise<never[]> {
  const problems = await withWaitingSteps(
    housePlan,
    bundles.map(({ HomeCheckProblemModel }) => HomeCheckProblemModel),
  )
  const trackings = bundles.flatMap(({ HomeProblemTrackingList }) => HomeProblemTrackingList ?? [])
  await DBUtils.tableHandle(problems, PROBLEMS, 'HomeCheckProblemID')
  await DBUtils.tableHandle(
    trackings.map((each) => each.HomeProblemTrackingModel),
    TRACKINGS,
    'HomeProblemTrackingID',
  )
  return []
}

/** Brings one problem to the phone as the server has it now. */
export const fetchHouseProblem = async (HomeCheckProblemID: string) =>
  storeBundles([await getHouseBundle(HomeCheckProblemID)])

/** Takes problems from the phone with all that was said to them. */
export async function removeHouseProblems(HomeCheckProblemID: readonly string[]): Promise<void> {
  if (!HomeCheckProblemID.length) return
  await DBUtils.sql.delete(PROBLEMS, { HomeCheckProblemID })
  await DBUtils.sql.delete(TRACKINGS, { CheckProblemID: HomeCheckProblemID })
}

interface Finished {
  HomeCheckProblemID: string
}

async function removeFinished(rows: Finished[]): Promise<Finished[]> {
  const ids = rows.flatMap(({ HomeCheckProblemID }) => HomeCheckProblemID || [])
  await removeHouseProblems(ids).catch((error: unknown) => Utils.showErrorTips(error, 'removeFinished'))
  return rows
}

/** Brings the open problems of the projects that `customer_problem` names. */
export async function SynchronizeAuthHomeCheckProblemList(content: DownloadContent, progress?: Report): Promise<void> {
  await downloadChanges(
    {
      content,
      action: 'SynchronizeAuthHomeCheckProblemList',
      group: 'customer_problem',
      listKey: 'customer_problem',
      timeKey: UPDATED,
      store: storeBundles,
      idOf: ({ HomeCheckProblemModel }) => HomeCheckProblemModel.HomeCheckProblemID,
    },
    progress,
  )
}

/** Takes from the phone what is finished in the projects that `customer_problem_delete` names; answers it. */
export const HomeCheckProblemMyCompleteProblems = (content: DownloadContent, progress?: Report): Promise<Finished[]> =>
  downloadChanges(
    {
      content,
      action: 'HomeCheckProblemMyCompleteProblems',
      group: 'customer_problem_delete',
      listKey: 'customer_problem_delete',
      timeKey: UPDATED,
      store: removeFinished,
    },
    progress,
  )

/** Replies to a problem without the phone's copies; callers bring the whole request. */
export const HomeCheckProblemPendingRetest = request<unknown>('HomeCheckProblemPendingRetest')
