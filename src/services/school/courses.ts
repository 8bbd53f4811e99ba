import { shell } from '@shell'
import { ApplicationEx, PublicThumbEnum } from '@/app/objectStorage'
import type { PagedResult } from '@/app/request'
import { serverAction, type PagingFields, pagedAction } from '@/app/request/actions'
import { REQUEST_URL } from '@/config/requestUrl'
import { dayText, timeText } from '@/utils'
import { normalizeServerValues } from '@/utils/oneForm'
import type {
  CourseComment,
  CourseExam,
  CourseFile,
  CourseFilter,
  CourseRecord,
  Lecturer,
  Lesson,
  LearnPlanCourse,
  StudyInfo,
  StudyRecord,
} from './records'

const LECTURERS = '9b0a0f05-d188-47c0-a2b0-cfa3dc34a5af'
const CATEGORIES = '8ddb653d-4416-4026-9ae0-ca3f7268bdac'
const NO_DAY = '-- --'

export const CourseGetStudyInfo = serverAction<void, StudyInfo | null>('CourseGetStudyInfo')

/** Earned credits in percent of the required ones, at most 100. */
export function earnedCreditPercent({ RevisedCredits, TotalCredits }: Partial<StudyInfo> = {}): number {
  if (typeof RevisedCredits !== 'number' || typeof TotalCredits !== 'number') return 0
  return Math.min(100, (100 * RevisedCredits) / TotalCredits || 0)
}

const ParameterSettingsList = serverAction<{ ParameterID: string }, { Value: string | null }[] | null>(
  'ParameterSettingsList',
)

/** Parses the JSON list in the first row of a setting; returns null if the setting is empty. */
const entriesOf = <Entry>([row]: { Value: string | null }[] = []) =>
  row?.Value ? normalizeServerValues(JSON.parse(row.Value) as Entry[]) : null

export const readCourseCategories = async () =>
  entriesOf<{ id: string; name: string }>((await ParameterSettingsList({ ParameterID: CATEGORIES })) ?? []) ?? []

const dayOf = (time: string | null) => dayText(time) || NO_DAY

const loadPlanCourses = pagedAction<CourseFilter, LearnPlanCourse>('CourseGetLearnPlanCoursePage')

export async function CourseGetLearnPlanCoursePage(
  filter: CourseFilter,
  page: PagingFields,
): Promise<PagedResult<LearnPlanCourse>> {
  const answer = await loadPlanCourses(filter, page)
  const Items = answer.Items.map((course) => ({
    ...course,
    CourseLogo: ApplicationEx.getPublicThumbnail(course.CourseLogo, PublicThumbEnum.size_200),
    LearningBeginTime: dayOf(course.LearningBeginTime),
    LearningEndTime: dayOf(course.LearningEndTime),
  }))
  return { ...answer, Items }
}

export interface CourseDetail {
  Course: CourseRecord
  CourseFileList: CourseFile[]
  lecturers: Lecturer[]
}

const split = (text: string | null) => text?.split(',') ?? []
const byNumber = <Row extends { Number: number }>(rows: readonly Row[] | null) =>
  [...(rows ?? [])].sort((one, other) => one.Number - other.Number)

/** Returns the lecturers of a course from the list `allLecturers`. If that is null, they have only an id and a name. */
export function lecturersOfCourse(
  { CcAccountStr, CcAccountNameStr }: CourseRecord,
  allLecturers: Lecturer[] | null,
): Lecturer[] {
  const ids = split(CcAccountStr)
  const names = split(CcAccountNameStr)
  const candidates = allLecturers ?? ids.map((id, place) => ({ id, name: names[place] ?? '' }))
  return candidates.filter(({ id }) => id && ids.includes(id))
}

const loadCourse = serverAction<string, Omit<CourseDetail, 'lecturers'>>('CourseGet')

export async function CourseGet(id: string): Promise<CourseDetail> {
  const { Course, CourseFileList } = await loadCourse(id)
  const settings = await ParameterSettingsList({ ParameterID: LECTURERS }).catch(() => null)
  return {
    Course: { ...Course, CourseLogo: ApplicationEx.fillSourceHost(Course.CourseLogo) },
    CourseFileList: byNumber(CourseFileList),
    lecturers: lecturersOfCourse(Course, entriesOf<Lecturer>(settings ?? [])),
  }
}

const loadLessons = serverAction<string, Lesson[] | null>('CourseGetCourseDetails')

/** The lessons of a course. `plan` is the id of the learning plan that contains the course. */
export const CourseGetCourseDetails = async (plan: string): Promise<Lesson[]> =>
  byNumber(await loadLessons(plan)).map((lesson) => ({
    ...lesson,
    FileUrl: ApplicationEx.fillSourceHost(lesson.FileUrl, REQUEST_URL.hosts.sourceCourseHost),
  }))

/** On iOS the model also serves as the device name: browsers know no other name. */
export const studyDeviceFields = () => {
  const { os, model, vendor } = shell.device
  return { DeviceModel: model, DeviceName: os.name.toUpperCase() === 'IOS' ? model : vendor }
}

export const CourseAccountStudyCreate = serverAction<StudyRecord>('CourseAccountStudyCreate')

export const CourseCommentCreate = serverAction<{ CourseID: string; Content: string }>('CourseCommentCreate')

export interface ShownComment extends CourseComment {
  /** Identifies the comment in the list: the server sends no ids. */
  key: string
}

const loadComments = pagedAction<{ CourseID: string; OrderBy: string; IsDeleted: 0 }, CourseComment>(
  'CourseCommentGetPage',
)

export async function CourseCommentGetPage(CourseID: string, page: PagingFields): Promise<PagedResult<ShownComment>> {
  const answer = await loadComments({ CourseID, OrderBy: 'CreateTime desc', IsDeleted: 0 }, page)
  const Items = answer.Items.map((comment) => ({
    ...comment,
    key: [comment.AccountName, comment.CreateTime, comment.Content].join('\n'),
    HeadImg: ApplicationEx.fillSourceHost(comment.HeadImg ?? ''),
    CreateTime: timeText(comment.CreateTime),
  }))
  return { ...answer, Items }
}

export const ExamGetExamAccountList = serverAction<string, CourseExam[] | null>('ExamGetExamAccountList')
