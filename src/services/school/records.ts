/** Credits and numbers of studied courses. `RevisedCredits` are earned, `TotalCredits` required. */
export interface StudyInfo {
  RevisedCredits: number
  TotalCredits: number
  LearnedCount: number
  YearLearnedCount: number
}

export const COURSE_CLASSIFY = { COMPULSORY: 1, ELECTIVE: 2 } as const

/** A course of one of the user's learning plans. */
export interface LearnPlanCourse {
  LearnPlanID: string
  PlanName: string
  CourseID: string
  CourseName: string
  LearningBeginTime: string | null
  LearningEndTime: string | null
  CourseLogo: string
  Classify: number
  /** Length of the course in minutes. */
  TotalPeriod: number
}

export interface CourseFilter {
  CourseName: string
  /** 1: courses still to study. 2: studied courses. */
  Type: number
  OrgType?: number
  CourseCategoryID?: string
  Classify?: number
}

export interface CourseRecord {
  CourseID: string
  CourseLogo: string
  CourseCategoryName: string
  CourseCredit: number
  TotalPeriod: number
  /** HTML text. */
  CourseIntroduce: string | null
  /** Ids of the lecturers, joined with commas; `CcAccountNameStr` has their names in the same order. */
  CcAccountStr: string | null
  CcAccountNameStr: string | null
}

export interface CourseFile {
  CourseFileID: string
  FileName: string
  FileUrl: string
  Number: number
}

export interface Lecturer {
  id: string
  name: string
  introduction?: string
}

export const LESSON_STATUS = { NEW: 0, STUDYING: 1, STUDIED: 2 } as const

export interface Lesson {
  CourseDetailsID: string
  Name: string
  Status: number
  FileUrl: string
  Number: number
}

/** Tells the server how far the user has watched a lesson. */
export interface StudyRecord {
  LearnPlanID: string
  LearnPlanName: string
  CourseID: string
  CourseName: string
  CourseDetailsID: string
  DetailName: string
  DeviceModel: string
  DeviceName: string
  /** Playback position; `TotalLearnTime` is the length of the lesson. Both in whole seconds. */
  LearnTime: number
  TotalLearnTime: number
}

export interface CourseComment {
  AccountName: string | null
  HeadImg: string | null
  CreateTime: string
  Content: string
}

export interface CourseExam {
  ExamID: string
  ExamName: string
  /** 0: not begun. 1: submitted. 2: begun or missed. */
  Status: number
}

export interface ListedExam {
  ExamID: string
  ExamName: string
  ExamEndTime: string
  ActualScore: number | null
  /** In minutes; 0 or absent if the exam has no time limit. */
  ExamLimitTime?: number | null
}

export const QUESTION_TYPE = { SINGLE: 1, SEVERAL: 2, JUDGEMENT: 3 } as const

export interface QuestionOption {
  QuestionOptionID: string
  Content: string
  ImgUrl: string | null
}

export interface PaperQuestion {
  Question: { QuestionID: string; Title: string; Type: number; ImgUrl: string | null; IsMustAnswer: boolean }
  /** Null for a question without options. */
  OptionList: QuestionOption[] | null
}

export interface ExamPaper {
  Exam: { ExamID: string; ExamName: string; ExamLimitTime?: number | null }
  GroupList: { Group: { QuestionGroupID: string; GroupName: string }; QuestionList: PaperQuestion[] | null }[]
}

export interface ExamAnswerItem {
  Question: { ExamID: string; QuestionID: string }
  DetailList: { QuestionOptionID: string }[]
}

export const SUBMISSION_METHOD = { BY_HAND: 1, AUTOMATIC: 2 } as const
export type SubmissionMethod = (typeof SUBMISSION_METHOD)[keyof typeof SUBMISSION_METHOD]

export interface AnsweredOption extends QuestionOption {
  IsTrue: boolean
  IsAnswer: boolean
}

export interface AnsweredQuestion {
  Question: { ExamAccountAnswerQuestionID: string; Title: string; Score: number; ImgUrl: string | null }
  OptionList: AnsweredOption[] | null
}

export interface ExamAnswerResult {
  ActualScore: number
  /** Percentage of the other participants who have a lower score. */
  AchievementRate: number
  AccountName: string
  Score: number
  CorrectNumber: number
  AnswerList: AnsweredQuestion[] | null
}
