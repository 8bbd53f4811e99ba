import type { CourseFilter, PlanCourse } from '../../../src/services/school/records'
import { action, paged } from '../../action'
import { omitFields } from '../../company/lists'
import { courseFor, lessonsFor, planFor, plansOf, type PlanState, studyInfoOf } from '../../work/school/courses'

export const GetStudyInfo = action(studyInfoOf)

const rowOf = ({ plan, course: { CourseName, CourseLogo, TotalPeriod } }: PlanState): PlanCourse => ({
  ...(omitFields(plan, 'people') as Omit<typeof plan, 'people'>),
  CourseName,
  CourseLogo,
  TotalPeriod,
})

export const GetLearnPlanCoursePage = action<CourseFilter>((call) => {
  const { Type, CourseName, CourseCategoryID, Classify } = call.content
  const found = plansOf(call).filter(
    ({ plan, course, studied }) =>
      Boolean(studied) === (Type === 2) &&
      course.CourseName.includes(CourseName ?? '') &&
      (!CourseCategoryID || course.CourseCategoryID === CourseCategoryID) &&
      (!Classify || plan.Classify === Classify),
  )
  return paged(found.map(rowOf), call.page)
})

export const Get = action<string>((call) => {
  const course = courseFor(call, call.content)
  return { Course: omitFields(course, 'files'), CourseFileList: course.files }
})

export const GetCourseDetails = action<string>((call) => lessonsFor(call, planFor(call, call.content)))
