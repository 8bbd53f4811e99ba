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

const FINISHED = 'customer_problem_delete'

/** Takes from the phone what is finished in the projects that `customer_problem_delete` names; answers it. */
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
  // What the phone could not remove has to be named again, or it would stay for ever.
  if (hasFailed) noteDownloadsOf(FINISHED, content[FINISHED] as string[], 0)
  return finished
}

/** Replies to a problem without the phone's copies; callers bring the whole request. */
export const HomeCheckProblemPendingRetest = request<unknown>('HomeCheckProblemPendingRetest')
