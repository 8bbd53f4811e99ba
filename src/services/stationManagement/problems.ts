import { thumbnailOf } from '@/app/objectStorage'
import { action } from '@/app/request/actions'
import type { CheckProblemModel } from '@/services/checkProblems'
import { followed, type FollowedProblem } from '@/services/checkProblems/todos'
import { leaveProblems, type ProblemInfo, recordProblems } from './handOver'
import { positionText } from './progress'
import type { StationProblem } from './records'
import { MISSION_STATUS } from '@/sync/missionStatus'

/** Where a problem is: wherever its record says. */
export const placeOfProblem = (info: ProblemInfo) => ({
  BuildingID: info.BuildingID || null,
  BuildingName: info.BuildingName || null,
  BuildingUnitID: info.BuildingUnitID || null,
  BuildingUnitName: info.UnitName || null,
  FloorID: info.FloorID || null,
  FloorName: info.FloorName || null,
  RoomID: info.RoomID || null,
  RoomName: info.RoomName || null,
  position: positionText(info).trim() ? positionText(info) : null,
  ProjectPicUrl: info.ProjectPicUrl,
  ProjectPicTagJson: info.ProjectPicTagJson ?? [],
})

/** The problems of a record whose place or marks were corrected. */
export const followRecord = (problems: readonly StationProblem[], info: ProblemInfo): StationProblem[] =>
  problems.map((problem) => ({ ...problem, ...placeOfProblem(info) }))

const heldProblems = () => recordProblems()?.CheckProblemList ?? []

export const findProblem = (saveLocalTime: string) =>
  heldProblems().find((problem) => problem.saveLocalTime === saveLocalTime)

/** Puts the problem into its record, in place of its earlier version. */
export function keepProblem(problem: StationProblem) {
  const problems = heldProblems()
  const place = problems.findIndex(({ saveLocalTime }) => saveLocalTime === problem.saveLocalTime)
  const CheckProblemList =
    place < 0 ? [...problems, problem] : problems.map((each, index) => (index === place ? problem : each))
  leaveProblems({ ...recordProblems(), CheckProblemList })
}

/** Answers whether there was one; what was submitted stays. */
export function removeDraft(key: string): boolean {
  const problems = heldProblems()
  const CheckProblemList = problems.filter(
    ({ saveLocalTime, missionStatus }) => saveLocalTime !== key || missionStatus !== MISSION_STATUS.DRAFT,
  )
  if (CheckProblemList.length === problems.length) return false
  leaveProblems({ ...recordProblems(), CheckProblemList })
  return true
}

export interface ListedProblem extends FollowedProblem {
  /** Tells the rows apart. */
  key: string
  /** Of one that still lies in its record. */
  missionStatus?: number
}

/** The list has no place for the level. */
const listed = (problem: CheckProblemModel): FollowedProblem => ({ ...followed(problem), ProblemLevel: '' })

/** Those that wait for the upload with their record. */
export const ownProblems = (): ListedProblem[] =>
  heldProblems().map((problem) => ({
    ...listed(problem as unknown as CheckProblemModel),
    key: problem.saveLocalTime,
    missionStatus: problem.missionStatus,
    isLate: false,
    overdueText: problem.missionStatus === MISSION_STATUS.DRAFT ? '草稿' : '待上传',
  }))

type AnsweredProblem = CheckProblemModel & { ImgUrl?: string | null }

export const CheckProblemGetList = action<{ CheckBatchID: string }, AnsweredProblem[] | null>('CheckProblemGetList')

/** Those of a record that the server has, as they stand by now. */
export async function problemsOnServer(CheckBatchID: string): Promise<ListedProblem[]> {
  return ((await CheckProblemGetList({ CheckBatchID })) ?? []).map((problem) => {
    const { ImgUrl, CheckProblemID: key } = problem
    return { ...listed(problem), FirstPicUrl: thumbnailOf(ImgUrl), key }
  })
}
