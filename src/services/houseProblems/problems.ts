import { action, request } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { isNeverStored } from '@/db/neverStored'
import type { Report } from '@/sync/area'
import { type DownloadContent, downloadChanges } from '@/sync/download'
import { noteDownloadsOf } from '@/sync/lastDownloads'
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

/** Downloads one problem with its steps to the phone. */
export const fetchHouseProblem = async (HomeCheckProblemID: string) =>
  storeBundles([await getHouseBundle(HomeCheckProblemID)])

/** Deletes problems with their steps from the phone. */
export async function removeHouseProblems(HomeCheckProblemID: readonly string[]): Promise<void> {
  if (!HomeCheckProblemID.length) return
  await DBUtils.sql.delete(PROBLEMS, { HomeCheckProblemID })
  await DBUtils.sql.delete(TRACKINGS, { CheckProblemID: HomeCheckProblemID })
}

interface Finished {
  HomeCheckProblemID: string
}

/** Downloads the open problems of the projects whose ids `customer_problem` lists. */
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

const FINISHED = 'customer_problem_delete'

/** Deletes the finished problems of the projects whose ids `customer_problem_delete` lists, and returns their ids. */
export async function HomeCheckProblemMyCompleteProblems(
  content: DownloadContent,
  progress?: Report,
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
        await removeHouseProblems(ids).catch((error: unknown) => {
          hasFailed ||= !isNeverStored(error)
          Utils.showErrorTips(error, 'removeFinished')
        })
        return rows
      },
    },
    progress,
  )
  // Requests all finished problems again next time: those that could not be deleted would stay for ever.
  if (hasFailed) noteDownloadsOf(FINISHED, content[FINISHED] as string[], 0)
  return finished
}

/** Replies to a problem without changing the phone's copies. Takes the whole request, not only its content. */
export const HomeCheckProblemPendingRetest = request<unknown>('HomeCheckProblemPendingRetest')
