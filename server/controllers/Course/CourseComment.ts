import { randomUUID } from 'node:crypto'
import { action, timeWithDashes, createPagedResult, throwRefusal } from '../../action'
import { performOnce } from '../../company/receipts'
import { accounts } from '../../company/records'
import { courseComments, requirePlannedCourse } from '../../work/school/courses'

export const GetPage = action<{ CourseID: string }>((call) => {
  const { CourseID } = requirePlannedCourse(call, call.content.CourseID)
  const newest = call.store
    .table(courseComments)
    .where({ CourseID })
    .reverse()
    .sort((one, other) => (one.CreateTime === other.CreateTime ? 0 : one.CreateTime < other.CreateTime ? 1 : -1))
  const page = createPagedResult(newest, call.page)
  return {
    ...page,
    Items: page.Items.map(({ AccountID, CreateTime, Content }) => {
      const { UserName = '', HeadImg = '' } = call.store.whole.table(accounts).get(AccountID) ?? {}
      return { AccountName: UserName, HeadImg, CreateTime, Content }
    }),
  }
})

export const Create = action<{ CourseID: string; Content?: string | null }>((call) => {
  const { CourseID } = requirePlannedCourse(call, call.content.CourseID)
  const Content = call.content.Content?.trim() || throwRefusal('评论内容不能为空')
  const table = call.store.table(courseComments)
  performOnce(
    call,
    `comment ${CourseID}`,
    () => {
      const CourseCommentID = randomUUID()
      table.put({ CourseCommentID, CourseID, AccountID: call.asker.account.ID, Content, CreateTime: timeWithDashes() })
      return CourseCommentID
    },
    { correct: (CourseCommentID) => void table.update(CourseCommentID, { Content }) },
  )
})
