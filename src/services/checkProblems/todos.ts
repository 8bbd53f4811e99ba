import { signedInUser } from '@/app/permissions'
import { type PagedResult, post } from '@/app/request'
import { DBUtils } from '@/db'
import { distinct } from '@/utils'
import { PROBLEM_STATUS } from './actions'
import type { StoredProblem } from './copies'
import { itemDataHandler, type ListedProblem } from './lists'
import type { CheckProblemModel, RecordImage } from './records'

const { OPEN, RECTIFIED } = PROBLEM_STATUS

type Wanted = Partial<Pick<CheckProblemModel, 'Status' | 'RectificationID' | 'RectificationOrgID' | 'RetestID'>>

/** The stored problems that meet one of the conditions, in the projects that are kept on the phone; the newest first. */
async function storedProblems(...wanted: Wanted[]): Promise<ListedProblem[]> {
  const projects = await DBUtils.sql.select<{ ProID: string }>('t_projects_Synchronize')
  if (!projects.length) return []
  const ProID = projects.map((project) => project.ProID)
  const found = await Promise.all(wanted.map((condition) =>
    DBUtils.sql.select<StoredProblem>('t_check_problem', { ...condition, ProID })))
  return distinct(found.flat(), 'CheckProblemID').map(itemDataHandler)
    .sort((one, other) => (one.CreateTime < other.CreateTime ? 1 : -1))
}

interface AnsweredTodo {
  CheckProblemModel: CheckProblemModel
  ImgFileList: RecordImage[] | null
}

const listed = ({ CheckProblemModel, ImgFileList }: AnsweredTodo) =>
  itemDataHandler({ ...CheckProblemModel, FirstPicUrl: ImgFileList?.[0]?.FileUrl })

/** What the user has to do with problems, had to do, or was told. */
export const ProblemTodoService = {
  /** Those that he has to rectify or to look at again. */
  ofUser() {
    const { ID = '' } = signedInUser() ?? {}
    return storedProblems({ RectificationID: ID, Status: OPEN }, { RetestID: ID, Status: RECTIFIED })
  },

  ofFirm: () => storedProblems({ RectificationOrgID: signedInUser()?.OrgModel.id ?? '', Status: OPEN }),

  /** 1: those that he has handled. 2: those that are copied to him. */
  async CheckProblemGetProblemPage(
    PostContent: 1 | 2, page: { PageNumber: number; PageSize: number },
  ): Promise<PagedResult<ListedProblem>> {
    const answer = await post<PagedResult<AnsweredTodo>>('CheckProblemGetProblemPage', { PostContent, ...page })
    return { ...answer.PostContent, Items: answer.PostContent.Items.map(listed) }
  },
}
