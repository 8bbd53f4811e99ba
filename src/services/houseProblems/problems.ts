import { serverAction, wholeRequestAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { isMissingTableOrColumn } from '@/db/neverStored'
import type { ReportProgress } from '@/sync/area'
import { type DownloadContent, downloadChanges } from '@/sync/download'
import { noteLastDownloadTimes } from '@/sync/lastDownloads'
import { withStatusAfterWaitingSteps } from '@/sync/tracking'
import { logHandledError } from '@/utils'
import { houseTrackingPlan, HOUSE_PROBLEM_TABLE, HOUSE_TRACKING_TABLE } from './plan'
import type { HouseProblemResponse } from './records'

const UPDATED = 'UpdateTime'

export const requestHouseProblem = serverAction<string, HouseProblemResponse>('HomeCheckProblemGetSingle')

async function storeBundles(bundles: HouseProblemResponse[]): Promise<never[]> {
  const problems = await withStatusAfterWaitingSteps(
    houseTrackingPlan,
    bundles.map(({ HomeCheckProblemModel }) => HomeCheckProblemModel),
  )
  const trackings = bundles.flatMap(({ HomeProblemTrackingList }) => HomeProblemTrackingList ?? [])
  await DBUtils.tableHandle(problems, HOUSE_PROBLEM_TABLE, 'HomeCheckProblemID')
  await DBUtils.tableHandle(
    trackings.map((each) => each.HomeProblemTrackingModel),
    HOUSE_TRACKING_TABLE,
    'HomeProblemTrackingID',
  )
  return []
}

/** Downloads one problem with its steps to the phone. */
export const downloadHouseProblem = async (HomeCheckProblemID: string) =>
  storeBundles([await requestHouseProblem(HomeCheckProblemID)])

/** Deletes problems with their steps from the phone. */
export async function deleteStoredHouseProblems(HomeCheckProblemID: readonly string[]): Promise<void> {
  if (!HomeCheckProblemID.length) return
  await DBUtils.sql.delete(HOUSE_PROBLEM_TABLE, { HomeCheckProblemID })
  await DBUtils.sql.delete(HOUSE_TRACKING_TABLE, { CheckProblemID: HomeCheckProblemID })
}

interface Finished {
  HomeCheckProblemID: string
}

/** Downloads the open problems of the projects whose ids `customer_problem` lists. */
export async function SynchronizeAuthHomeCheckProblemList(
  content: DownloadContent,
  progress?: ReportProgress,
): Promise<void> {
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

const FINISHED = 'customer_problem_delete'

/**
 * Deletes the problems from the phone that are finished, or that the server no longer selects for the user. Returns
 * their ids. `content.customer_problem_delete` lists the ids of the projects.
 */
export async function HomeCheckProblemMyCompleteProblems(
  content: DownloadContent,
  progress?: ReportProgress,
): Promise<Finished[]> {
  let hasFailed = false
  const finished = await downloadChanges<Finished, Finished>(
    {
      content,
      action: 'HomeCheckProblemMyCompleteProblems',
      group: FINISHED,
      listKey: FINISHED,
      timeKey: UPDATED,
      async store(rows) {
        const ids = rows.flatMap(({ HomeCheckProblemID }) => HomeCheckProblemID || [])
        await deleteStoredHouseProblems(ids).catch((error: unknown) => {
          hasFailed ||= !isMissingTableOrColumn(error)
          logHandledError(error, 'removeFinished')
        })
        return rows
      },
    },
    progress,
  )
  // Some problems could not be deleted: the next synchronisation requests all finished problems again, and retries.
  if (hasFailed) noteLastDownloadTimes(FINISHED, content[FINISHED] as string[], 0)
  return finished
}

/** Replies to a problem without changing the phone's copies. Takes the whole request, not only its content. */
export const HomeCheckProblemPendingRetest = wholeRequestAction<unknown>('HomeCheckProblemPendingRetest')
