import { thumbnailAddressOf } from '@/app/objectStorage'
import { signedInUser } from '@/app/permissions'
import { describeDeadline } from '@/app/presentTime'
import type { PagedResult } from '@/app/request'
import { type PagingFields, pagedAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { countStoredRows, findNewestStoredRows, type StoredList } from '@/services/storedList'
import { dayText } from '@/utils'
import { PROBLEM_STATUS } from './actions'
import { PROBLEM_TABLE, type StoredProblem } from './copies'
import { fullProblemDescription } from './lists'
import { problemPlaceInLines } from './places'
import type { ProblemWithImages } from './queries'
import type { CheckProblemModel } from './records'

const { OPEN, RECTIFIED, UNASSIGNED } = PROBLEM_STATUS

export interface FollowedProblem extends CheckProblemModel {
  /** The problem was read from the server, not from the phone. */
  ISonLine?: boolean
  /** Address of the first picture, when the problem was read from the phone. */
  thumb?: string
  description: string
  /** A line for each part of the place; unknown parts leave an empty line. */
  positionText: string
  /** "yyyy-MM-dd" */
  deadline: string
  /** Shown in place of the time left, for a problem that wasn't sent yet. */
  unsentText?: string
}

/** The time left until the deadline, or the time since then. Empty if the problem doesn't wait to be rectified. */
export const timeLeftToRectify = ({ Status, RectificationDate }: CheckProblemModel) =>
  describeDeadline(Status === OPEN || Status === UNASSIGNED ? RectificationDate : null)

export function withFollowUpTexts(
  problem: CheckProblemModel & Pick<FollowedProblem, 'ISonLine' | 'thumb'>,
): FollowedProblem {
  const { BuildingName, BuildingUnitName, FloorName, RoomName, RectificationDate } = problem
  return {
    ...problem,
    // Some servers send the status as text.
    Status: Number(problem.Status),
    description: fullProblemDescription(problem),
    positionText: problemPlaceInLines({ BuildingName, UnitName: BuildingUnitName, FloorName, RoomName }),
    deadline: dayText(RectificationDate),
  }
}

type Condition = Partial<Pick<CheckProblemModel, 'Status' | 'RectificationID' | 'RectificationOrgID' | 'RetestID'>>

/** Limits the conditions to the projects that are on the phone. */
async function inKeptProjects(conditions: readonly Condition[]): Promise<object[]> {
  const projects = await DBUtils.sql.select<{ ProID: string }>('t_projects_Synchronize')
  const ProID = projects.map((project) => project.ProID)
  return projects.length ? conditions.map((condition) => ({ ...condition, ProID })) : []
}

/** The problems on the phone that meet one of the conditions, the newest first. */
async function storedProblems(...conditions: Condition[]): Promise<StoredList<FollowedProblem>> {
  const { count, page } = await findNewestStoredRows<StoredProblem>(
    PROBLEM_TABLE,
    'CheckProblemID',
    await inKeptProjects(conditions),
  )
  return {
    count,
    async page(wish) {
      const found = await page(wish)
      return { ...found, Items: found.Items.map(withFollowUpTexts) }
    },
  }
}

function answered({ CheckProblemModel, ImgFileList }: ProblemWithImages): FollowedProblem {
  return withFollowUpTexts({
    ...CheckProblemModel,
    FirstPicUrl: thumbnailAddressOf(ImgFileList?.[0]?.FileUrl),
    ISonLine: true,
  })
}

/** Prepares problems from the server for the lists in which users follow them up. */
export const toFollowedProblems = (problems: readonly ProblemWithImages[]) => problems.map(answered)

export const toFollowedProblemPage = (page: PagedResult<ProblemWithImages>): PagedResult<FollowedProblem> => ({
  ...page,
  Items: toFollowedProblems(page.Items),
})

const getProblemPage = pagedAction<1 | 2, ProblemWithImages>('CheckProblemGetProblemPage')

const waitingForFirm = (): Condition => ({ RectificationOrgID: signedInUser()?.OrgModel.id ?? '', Status: OPEN })

/** Problems that wait for the user or his firm, that he has handled, or of which he got a copy. */
export const ProblemTodoService = {
  /** Finds the problems on the phone that the user has to rectify or to inspect again. */
  openProblemsOfUser() {
    const { ID = '' } = signedInUser() ?? {}
    return storedProblems({ RectificationID: ID, Status: OPEN }, { RetestID: ID, Status: RECTIFIED })
  },

  openProblemsOfFirm: () => storedProblems(waitingForFirm()),

  countOpenProblemsOfFirm: async () =>
    countStoredRows(PROBLEM_TABLE, 'CheckProblemID', await inKeptProjects([waitingForFirm()])),

  /** `tab` 1: problems that the user has handled. 2: problems of which he got a copy. */
  CheckProblemGetProblemPage: async (tab: 1 | 2, page: PagingFields) =>
    toFollowedProblemPage(await getProblemPage(tab, page)),
}
