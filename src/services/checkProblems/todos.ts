import { thumbnailOf } from '@/app/objectStorage'
import { signedInUser } from '@/app/permissions'
import type { PagedResult } from '@/app/request'
import { type Page, paged } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { countStored, newestStored, type StoredList } from '@/services/storedList'
import { dayText, deadlineText } from '@/utils'
import { PROBLEM_STATUS } from './actions'
import { PROBLEMS, type StoredProblem } from './copies'
import { positionText } from './places'
import type { QueriedProblem } from './queries'
import type { CheckProblemModel } from './records'

const { OPEN, RECTIFIED, UNASSIGNED } = PROBLEM_STATUS

export interface FollowedProblem extends CheckProblemModel {
  /** The server knows it, and the phone doesn't. */
  ISonLine?: boolean
  /** As records name the picture of one that is kept on the phone. */
  thumb?: string
  description: string
  /** One line for each part, known or not. */
  positionText: string
  isLate: boolean
  /** How long somebody still has, while it waits for him. */
  overdueText: string
  /** "yyyy-MM-dd" */
  deadline: string
}

export function followed(problem: CheckProblemModel & Pick<FollowedProblem, 'ISonLine' | 'thumb'>): FollowedProblem {
  const { BuildingName, BuildingUnitName, FloorName, RoomName, RectificationDate } = problem
  const Status = Number(problem.Status)
  const waits = Status === OPEN || Status === UNASSIGNED
  const { isLate, text: overdueText } = deadlineText(waits ? RectificationDate : null)
  return {
    ...problem,
    Status,
    description: [problem.ProblemDescription, problem.ProblemSupplement].filter(Boolean).join(' '),
    positionText: positionText({ BuildingName, UnitName: BuildingUnitName, FloorName, RoomName }),
    isLate,
    overdueText,
    deadline: dayText(RectificationDate),
  }
}

type Wanted = Partial<Pick<CheckProblemModel, 'Status' | 'RectificationID' | 'RectificationOrgID' | 'RetestID'>>

/** The same conditions within the projects that are kept on the phone. */
async function inKeptProjects(wanted: readonly Wanted[]): Promise<object[]> {
  const projects = await DBUtils.sql.select<{ ProID: string }>('t_projects_Synchronize')
  const ProID = projects.map((project) => project.ProID)
  return projects.length ? wanted.map((condition) => ({ ...condition, ProID })) : []
}

/** The stored problems that meet one of the conditions, the newest first. */
async function storedProblems(...wanted: Wanted[]): Promise<StoredList<FollowedProblem>> {
  const { count, page } = await newestStored<StoredProblem>(PROBLEMS, 'CheckProblemID', await inKeptProjects(wanted))
  return {
    count,
    async page(wish) {
      const found = await page(wish)
      return { ...found, Items: found.Items.map(followed) }
    },
  }
}

function answered({ CheckProblemModel, ImgFileList }: QueriedProblem): FollowedProblem {
  return followed({ ...CheckProblemModel, FirstPicUrl: thumbnailOf(ImgFileList?.[0]?.FileUrl), ISonLine: true })
}

/** What the server answered, ready to be shown. */
export const followedRows = (problems: readonly QueriedProblem[]) => problems.map(answered)

export const followedPage = (page: PagedResult<QueriedProblem>): PagedResult<FollowedProblem> => ({
  ...page,
  Items: followedRows(page.Items),
})

const getProblemPage = paged<1 | 2, QueriedProblem>('CheckProblemGetProblemPage')

const waitingForFirm = (): Wanted => ({ RectificationOrgID: signedInUser()?.OrgModel.id ?? '', Status: OPEN })

/** What the user has to do with problems, had to do, or was told. */
export const ProblemTodoService = {
  /** Those that he has to rectify or to look at again. */
  ofUser() {
    const { ID = '' } = signedInUser() ?? {}
    return storedProblems({ RectificationID: ID, Status: OPEN }, { RetestID: ID, Status: RECTIFIED })
  },

  ofFirm: () => storedProblems(waitingForFirm()),

  countOfFirm: async () => countStored(PROBLEMS, 'CheckProblemID', await inKeptProjects([waitingForFirm()])),

  /** 1: those that he has handled. 2: those that are copied to him. */
  CheckProblemGetProblemPage: async (tab: 1 | 2, page: Page) => followedPage(await getProblemPage(tab, page)),
}
