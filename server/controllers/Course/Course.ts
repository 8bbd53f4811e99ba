import type { CourseFilter, LearnPlanCourse } from '../../../src/services/school/records'
import { action, createPagedResult } from '../../action'
import { omitFields } from '../../company/lists'
import {
  requirePlannedCourse,
  listLessonsWithStatus,
  requireLearnPlan,
  listPlanProgress,
  type LearnPlanProgress,
  calculateStudyTotals,
} from '../../work/school/courses'

export const GetStudyInfo = action(calculateStudyTotals)

const rowOf = ({ plan, course: { CourseName, CourseLogo, TotalPeriod } }: LearnPlanProgress): LearnPlanCourse => ({
  ...(omitFields(plan, 'people') as Omit<typeof plan, 'people'>),
  CourseName,
  CourseLogo,
  TotalPeriod,
})

export const GetLearnPlanCoursePage = action<CourseFilter>((call) => {
  const { Type, CourseName, CourseCategoryID, Classify } = call.content
  const plannedCourses = listPlanProgress(call).filter(
    ({ plan, course, studied }) =>
      Boolean(studied) === (Type === 2) &&
      course.CourseName.includes(CourseName ?? '') &&
      (!CourseCategoryID || course.CourseCategoryID === CourseCategoryID) &&
      (!Classify || plan.Classify === Classify),
  )
  return createPagedResult(plannedCourses.map(rowOf), call.page)
})

export const Get = action<string>((call) => {
  const course = requirePlannedCourse(call, call.content)
  return { Course: omitFields(course, 'files'), CourseFileList: course.files }
})

export const GetCourseDetails = action<string>((call) =>
  listLessonsWithStatus(call, requireLearnPlan(call, call.content)),
)
