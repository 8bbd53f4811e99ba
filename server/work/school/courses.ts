import type { CourseFile, CourseRecord, Lesson, StudyInfo, StudyRecord } from '../../../src/services/school/records'
import { LESSON_STATUS } from '../../../src/services/school/records'
import { groupBy } from '../../../src/utils/lists'
import { timeWithDashes, throwRefusal, type SignedCall } from '../../action'
import type { Store } from '../../store/store'
import { defineTable, type Viewer } from '../../store/table'

/** A course that some people are to study in a period. */
export interface LearnPlan {
  LearnPlanID: string
  PlanName: string
  CourseID: string
  LearningBeginTime: string | null
  LearningEndTime: string | null
  Classify: number
  /** Accounts that are to study the course. */
  people: readonly string[]
}

export interface Course extends CourseRecord {
  CourseName: string
  CourseCategoryID: string
  files: CourseFile[]
}

export type CourseLesson = Omit<Lesson, 'Status'> & { CourseID: string }

/** How far a user has watched a lesson of a learning plan. */
export interface LessonProgress {
  /** IDs of account, plan and lesson, separated by spaces. */
  StudyID: string
  AccountID: string
  LearnPlanID: string
  CourseDetailsID: string
  LearnTime: number
  /** When the lesson was watched to its end; empty until then. */
  studied: string
}

export interface StoredCourseComment {
  CourseCommentID: string
  CourseID: string
  AccountID: string
  Content: string
  CreateTime: string
}

/** A setting of the school; its value is JSON text. */
export interface SchoolSetting {
  ParameterID: string
  Value: string
}

const isLearner = ({ people }: LearnPlan, { accountID }: Viewer) => people.includes(accountID)

export const learnPlans = defineTable<LearnPlan>('learnPlan', 'LearnPlanID', isLearner)
export const courses = defineTable<Course>('course', 'CourseID', 'server')
export const courseLessons = defineTable<CourseLesson>('courseLesson', 'CourseDetailsID', 'server')
const studies = defineTable<LessonProgress>('study', 'StudyID', { person: 'AccountID' })
export const courseComments = defineTable<StoredCourseComment>('courseComment', 'CourseCommentID', 'server')
export const schoolSettings = defineTable<SchoolSetting>('schoolSetting', 'ParameterID', 'all')

/** In seconds. A lesson counts as studied even if this much is missing at the end of its film. */
const MAX_UNWATCHED = 2

export const requireLearnPlan = ({ store }: SignedCall, LearnPlanID: string): Readonly<LearnPlan> =>
  store.table(learnPlans).get(LearnPlanID) ?? throwRefusal('该课程不在您的学习计划中')

export function requirePlannedCourse({ store }: SignedCall, CourseID: string): Readonly<Course> {
  const [plan] = store.table(learnPlans).where({ CourseID })
  return (plan && store.table(courses).get(CourseID)) ?? throwRefusal('该课程不在您的学习计划中')
}

export interface LearnPlanProgress {
  plan: Readonly<LearnPlan>
  course: Readonly<Course>
  /** When the user finished the course; empty if he hasn't watched all its lessons. */
  studied: string
}

/** The asker's learning plans with their courses, and when he has completed each. */
export function listPlanProgress({ store, asker }: SignedCall): LearnPlanProgress[] {
  const lessonsOf = groupBy(store.table(courseLessons).all(), ({ CourseID }) => CourseID)
  const studied = groupBy(
    store
      .table(studies)
      .where({ AccountID: asker.account.ID })
      .filter((study) => study.studied),
    ({ LearnPlanID }) => LearnPlanID,
  )
  return store
    .table(learnPlans)
    .all()
    .flatMap((plan) => {
      const course = store.table(courses).get(plan.CourseID)
      if (!course) return []
      const done = new Map(studied.get(plan.LearnPlanID)?.map((study) => [study.CourseDetailsID, study.studied]))
      const times = (lessonsOf.get(plan.CourseID) ?? []).map(({ CourseDetailsID }) => done.get(CourseDetailsID) ?? '')
      return [{ plan, course, studied: times.includes('') ? '' : (times.sort().at(-1) ?? '') }]
    })
}

export function calculateStudyTotals(call: SignedCall): StudyInfo {
  const plans = listPlanProgress(call)
  const studied = plans.filter((plan) => plan.studied)
  const credits = (states: LearnPlanProgress[]) => states.reduce((sum, { course }) => sum + course.CourseCredit, 0)
  const year = timeWithDashes().slice(0, 4)
  return {
    RevisedCredits: credits(studied),
    TotalCredits: credits(plans),
    LearnedCount: studied.length,
    YearLearnedCount: studied.filter((plan) => plan.studied.startsWith(year)).length,
  }
}

const studyID = (AccountID: string, { LearnPlanID }: LearnPlan, CourseDetailsID: string) =>
  [AccountID, LearnPlanID, CourseDetailsID].join(' ')

export function listLessonsWithStatus(call: SignedCall, plan: LearnPlan): Lesson[] {
  const { store, asker } = call
  return store
    .table(courseLessons)
    .where({ CourseID: plan.CourseID })
    .map((lesson) => {
      const study = store.table(studies).get(studyID(asker.account.ID, plan, lesson.CourseDetailsID))
      const { NEW, STUDYING, STUDIED } = LESSON_STATUS
      return { ...lesson, Status: study ? (study.studied ? STUDIED : STUDYING) : NEW }
    })
}

type Watched = Pick<StudyRecord, 'LearnPlanID' | 'CourseDetailsID' | 'LearnTime' | 'TotalLearnTime'>

/**
 * Saves how far a user has watched a lesson. Requests may arrive in any order, so an earlier position never replaces a
 * later one.
 */
export function saveLessonProgress(
  store: Store,
  AccountID: string,
  plan: LearnPlan,
  watched: Watched,
  time: string,
): void {
  const { CourseDetailsID, LearnTime, TotalLearnTime } = watched
  const lesson = store.whole.table(courseLessons).get(CourseDetailsID)
  if (lesson?.CourseID !== plan.CourseID) throwRefusal('课时不在此课程中')
  const StudyID = studyID(AccountID, plan, CourseDetailsID)
  const study = store.table(studies).get(StudyID)
  const isAtEnd = TotalLearnTime > 0 && LearnTime >= TotalLearnTime - MAX_UNWATCHED
  store.table(studies).put({
    StudyID,
    AccountID,
    LearnPlanID: plan.LearnPlanID,
    CourseDetailsID,
    LearnTime: Math.max(study?.LearnTime ?? 0, Number(LearnTime) || 0),
    studied: study?.studied || (isAtEnd ? time : ''),
  })
}
