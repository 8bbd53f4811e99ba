import { DBUtils } from '@/db'
import { deleteRowsByIds, createChangedRowsWriter } from '@/sync/store'
import { withStatusAfterWaitingSteps } from '@/sync/tracking'
import { UNFINISHED_PROBLEM_STATUSES } from './actions'
import { problemTrackingPlan } from './plan'
import type { CheckProblemModel, ProblemTrackingModel, RecordImage, SyncedProblem } from './records'

export const PROBLEM_TABLE = 't_check_problem'
const STEPS = 't_problem_tracking'

/** The phone's copy of a problem on the server. */
export interface StoredProblem extends CheckProblemModel {
  /** Address of the problem's first picture; empty when it has none. */
  thumb: string
}

export type StoredProblemStep = ProblemTrackingModel & { pics: string[] | null }

/** Ignores invalid entries: one invalid picture list must not stop the download of all problems. */
const addressesOf = (images?: readonly (RecordImage | null)[] | null) =>
  (Array.isArray(images) ? (images as readonly (RecordImage | null)[]) : []).flatMap((image) => image?.FileUrl || [])

/** Converts status and type to numbers: some servers send them as text. */
export const withNumericStatusAndType = (problem: CheckProblemModel): CheckProblemModel => ({
  ...problem,
  Status: Number(problem.Status),
  ProblemType: Number(problem.ProblemType),
})

export interface FinishedProblem {
  CheckProblemID: string
}

/**
 * Stores problems and their steps. Returns the addresses of the pictures to download: for each step the portrait of its
 * author, which may be empty, then its photos.
 */
export async function storeProblems(items: readonly SyncedProblem[]): Promise<string[]> {
  const problems = items.map(({ CheckProblemModel, ImgFileList }) => ({
    ...withNumericStatusAndType(CheckProblemModel),
    thumb: addressesOf(ImgFileList)[0] ?? '',
  }))
  await createChangedRowsWriter(
    PROBLEM_TABLE,
    'CheckProblemID',
  )(await withStatusAfterWaitingSteps(problemTrackingPlan, problems))
  const steps = items
    .flatMap(({ ProblemTrackingList }) => ProblemTrackingList ?? [])
    .map(({ ProblemTrackingModel, ProblemTrackingImgList }) => ({
      ...ProblemTrackingModel,
      pics: addressesOf(ProblemTrackingImgList),
    }))
  await createChangedRowsWriter(STEPS, 'ProblemTrackingID')([...steps])
  return steps.flatMap(({ AccountHeadImg, pics }) => [AccountHeadImg ?? '', ...pics])
}

export async function removeStoredProblems(rows: FinishedProblem[]): Promise<FinishedProblem[]> {
  const ids = rows.flatMap(({ CheckProblemID }) => CheckProblemID || [])
  await deleteRowsByIds([PROBLEM_TABLE, STEPS], 'CheckProblemID', ids)
  return rows
}

export const storedProblem = async (CheckProblemID: string): Promise<StoredProblem | undefined> =>
  (await DBUtils.sql.select<StoredProblem>(PROBLEM_TABLE, { CheckProblemID }))[0]

export const storedProblemSteps = (CheckProblemID: string) =>
  DBUtils.sql.select<StoredProblemStep>(STEPS, { CheckProblemID })

/** Updates the phone's copy of the problem, if there is one. Deletes the copy when the problem is finished. */
export async function refreshStoredProblem(item: Omit<SyncedProblem, 'ImgFileList'>): Promise<void> {
  const { CheckProblemID, Status } = item.CheckProblemModel
  const copy = await storedProblem(CheckProblemID)
  if (!copy) return
  if (!UNFINISHED_PROBLEM_STATUSES.includes(Status)) await removeStoredProblems([{ CheckProblemID }])
  else await storeProblems([{ ...item, ImgFileList: [{ FileUrl: copy.thumb }] }])
}
