import { thumbnailAddressOf } from '@/app/objectStorage'
import { serverAction } from '@/app/request/actions'
import type { CheckProblemModel } from '@/services/checkProblems'
import { withFollowUpTexts, type FollowedProblem } from '@/services/checkProblems/todos'
import { putStationProblemsInSession, type ProblemFieldsOfStation, readStationProblemsInSession } from './handOver'
import { problemPlaceInLines } from './progress'
import type { StationProblem } from './records'
import { MISSION_STATUS } from '@/sync/missionStatus'

export const problemPlaceOfStation = (info: ProblemFieldsOfStation) => ({
  BuildingID: info.BuildingID || null,
  BuildingName: info.BuildingName || null,
  BuildingUnitID: info.BuildingUnitID || null,
  BuildingUnitName: info.UnitName || null,
  FloorID: info.FloorID || null,
  FloorName: info.FloorName || null,
  RoomID: info.RoomID || null,
  RoomName: info.RoomName || null,
  position: problemPlaceInLines(info).trim() ? problemPlaceInLines(info) : null,
  ProjectPicUrl: info.ProjectPicUrl,
  ProjectPicTagJson: info.ProjectPicTagJson ?? [],
})

/** Gives the problems the place, plan and marks of their record. */
export const moveProblemsToStationPlace = (
  problems: readonly StationProblem[],
  info: ProblemFieldsOfStation,
): StationProblem[] => problems.map((problem) => ({ ...problem, ...problemPlaceOfStation(info) }))

const problemsInSession = () => readStationProblemsInSession()?.CheckProblemList ?? []

export const findStationProblem = (saveLocalTime: string) =>
  problemsInSession().find((problem) => problem.saveLocalTime === saveLocalTime)

/** Adds a problem to the record in the form, or replaces its earlier version. */
export function saveStationProblem(problem: StationProblem) {
  const problems = problemsInSession()
  const place = problems.findIndex(({ saveLocalTime }) => saveLocalTime === problem.saveLocalTime)
  const CheckProblemList =
    place < 0 ? [...problems, problem] : problems.map((each, index) => (index === place ? problem : each))
  putStationProblemsInSession({ ...readStationProblemsInSession(), CheckProblemList })
}

/** Deletes the draft of a problem from the record in the form. Returns false if the problem is missing or no draft. */
export function deleteStationProblemDraft(key: string): boolean {
  const problems = problemsInSession()
  const CheckProblemList = problems.filter(
    ({ saveLocalTime, missionStatus }) => saveLocalTime !== key || missionStatus !== MISSION_STATUS.DRAFT,
  )
  if (CheckProblemList.length === problems.length) return false
  putStationProblemsInSession({ ...readStationProblemsInSession(), CheckProblemList })
  return true
}

export interface ListedStationProblem extends FollowedProblem {
  /** Unique in the list. */
  key: string
  /** Set only for a problem that wasn't sent with its record yet. */
  missionStatus?: number
}

/** Row without the level, for which the list has no room. */
const listed = (problem: CheckProblemModel): FollowedProblem => ({ ...withFollowUpTexts(problem), ProblemLevel: '' })

/** The problems of the record in the form that were not sent yet. */
export const listUnsentStationProblems = (): ListedStationProblem[] =>
  problemsInSession().map((problem) => ({
    ...listed(problem as unknown as CheckProblemModel),
    key: problem.saveLocalTime,
    missionStatus: problem.missionStatus,
    unsentText: problem.missionStatus === MISSION_STATUS.DRAFT ? '草稿' : '待上传',
  }))

type AnsweredProblem = CheckProblemModel & { ImgUrl?: string | null }

export const CheckProblemGetList = serverAction<{ CheckBatchID: string }, AnsweredProblem[] | null>(
  'CheckProblemGetList',
)

/** Requests the problems of a record from the server, with their current states. */
export async function fetchStationProblems(CheckBatchID: string): Promise<ListedStationProblem[]> {
  return ((await CheckProblemGetList({ CheckBatchID })) ?? []).map((problem) => {
    const { ImgUrl, CheckProblemID: key } = problem
    return { ...listed(problem), FirstPicUrl: thumbnailAddressOf(ImgUrl), key }
  })
}
