import { ApplicationEx, PublicThumbEnum } from '@/app/objectStorage'
import { type PagedResult, post } from '@/app/request'
import { action, type Page, paged } from '@/app/request/actions'
import { dayText, readTime } from '@/utils'
import { type Answer, keptAnswers } from './answers'
import {
  type AnsweredOption,
  type AnsweredQuestion,
  type ExamAnswerItem,
  type ExamAnswerResult,
  type ExamPaper,
  type ListedExam,
  type PaperQuestion,
  QUESTION_TYPE,
  type QuestionOption,
  type Submission,
} from './records'

export interface ExamFilter {
  /** 1: exams to take. 2: finished exams. 3: missed exams. */
  Type: number
  ExamName: string
  OrgType?: number
}

export interface ShownExam extends ListedExam {
  ExamEndTimeText: string
}

const loadExams = paged<ExamFilter, ListedExam>('ExamGetPageAuthority')

export async function ExamGetPageAuthority(filter: ExamFilter, page: Page): Promise<PagedResult<ShownExam>> {
  const answer = await loadExams(filter, page)
  return { ...answer, Items: answer.Items.map((exam) => ({ ...exam, ExamEndTimeText: dayText(exam.ExamEndTime) })) }
}

export const ExamAccountAnswerCheckIsShowAnalysis = action<string, boolean>('ExamAccountAnswerCheckIsShowAnalysis')

/** The page shows `thumb`; a tap opens `url`. An empty text stands for no picture. */
export type Picture = { thumb: string; url: string } | ''
type Pictured<Part> = Part & { pic: Picture }

const withPicture = <Part extends { ImgUrl: string | null }>(part: Part): Pictured<Part> => {
  const { ImgUrl: url } = part
  return { ...part, pic: url ? { thumb: ApplicationEx.getPublicThumbnail(url, PublicThumbEnum.size_200), url } : '' }
}

export interface Question {
  Question: Pictured<PaperQuestion['Question']>
  OptionList: Pictured<QuestionOption>[]
  GroupName: string
  /** Number of the question in the whole paper: "01" to "09", then 10, 11 … */
  QIndex: string | number
  RadioValue?: string
  CheckboxValue?: string[]
}

export interface Paper {
  Exam: ExamPaper['Exam']
  questions: Question[]
}

/** Restores the answer that the phone has saved, without options that the paper no longer has. */
function answerIn({ Question, OptionList }: PaperQuestion, kept: Answer | undefined) {
  const isOffered = (id: unknown) => OptionList?.some(({ QuestionOptionID }) => QuestionOptionID === id)
  if (Question.Type === QUESTION_TYPE.SEVERAL)
    return { CheckboxValue: Array.isArray(kept) ? kept.filter(isOffered) : [] }
  return { RadioValue: typeof kept === 'string' && isOffered(kept) ? kept : '' }
}

export function preparePaper({ Exam, GroupList }: ExamPaper, kept: Record<string, Answer>): Paper {
  const questions = GroupList.flatMap(({ Group: { GroupName }, QuestionList }) =>
    (QuestionList ?? []).map((question) => ({ GroupName, question })),
  )
  return {
    Exam,
    questions: questions.map(({ GroupName, question }, place) => ({
      GroupName,
      QIndex: place < 9 ? `0${place + 1}` : place + 1,
      Question: withPicture(question.Question),
      OptionList: (question.OptionList ?? []).map(withPicture),
      ...answerIn(question, kept[question.Question.QuestionID]),
    })),
  }
}

const loadPaper = action<string, ExamPaper>('ExamGetPaperInfo')

export const ExamGetPaperInfo = async (id: string): Promise<Paper> => preparePaper(await loadPaper(id), keptAnswers(id))

type Moment = string | number | null | undefined

/**
 * The whole seconds that the user still has for an exam; null without a limit. `limit` is in minutes. `begin` and `now`
 * are times of the server: the phone's clock may be wrong. If one of them is missing, the whole limit is left.
 */
export function secondsLeft(limit: number | null | undefined, begin: Moment, now: Moment): number | null {
  if (!limit) return null
  const passed = (readTime(now || NaN).getTime() - readTime(begin || NaN).getTime()) / 1000
  return Math.floor(60 * limit - (passed || 0))
}

/** Begins or continues an exam. Returns the seconds that are left, or null without a limit. */
export async function ExamAccountAnswerCreate({
  ExamID,
  ExamName,
  ExamLimitTime,
}: Paper['Exam']): Promise<number | null> {
  const { PostContent, Callback } = await post<{ BeginTime: string } | null>('ExamAccountAnswerCreate', {
    PostContent: { ExamID, ExamName },
  })
  return secondsLeft(ExamLimitTime, PostContent?.BeginTime, Callback as Moment)
}

const types: readonly number[] = Object.values(QUESTION_TYPE)

/** The options that the user can choose. A question of an unknown type has none. */
export const offeredOptions = ({ Question: { Type }, OptionList }: Question) => (types.includes(Type) ? OptionList : [])

export const isAnswered = ({ RadioValue, CheckboxValue }: Question) => Boolean(RadioValue || CheckboxValue?.length)

/** True for a required question without an answer. Questions without options never prevent the submission. */
export const isMissing = (question: Question) =>
  question.Question.IsMustAnswer && offeredOptions(question).length > 0 && !isAnswered(question)

export const answersOf = ({ Exam: { ExamID }, questions }: Paper): ExamAnswerItem[] =>
  questions.map(({ Question: { QuestionID }, RadioValue, CheckboxValue = [] }) => ({
    Question: { ExamID, QuestionID },
    DetailList: (RadioValue ? [RadioValue] : CheckboxValue).map((QuestionOptionID) => ({ QuestionOptionID })),
  }))

export interface Analysed {
  Question: Pictured<AnsweredQuestion['Question']>
  rightData: Pictured<AnsweredOption>[]
  selectData: Pictured<AnsweredOption>[]
  IsError: boolean
}

export interface Result extends Omit<ExamAnswerResult, 'AnswerList'> {
  AnswerList: Analysed[]
}

const prepareResult = (result: ExamAnswerResult): Result => ({
  ...result,
  AnswerList: (result.AnswerList ?? []).map(({ Question, OptionList }) => {
    const options = (OptionList ?? []).map(withPicture)
    return {
      Question: withPicture(Question),
      rightData: options.filter(({ IsTrue }) => IsTrue),
      selectData: options.filter(({ IsAnswer }) => IsAnswer),
      IsError: options.some(({ IsTrue, IsAnswer }) => Boolean(IsTrue) !== Boolean(IsAnswer)),
    }
  }),
})

/**
 * True if the server has scored other answers than `paper` holds: those of an earlier submission, perhaps by another
 * phone.
 */
export function hasCountedOthers(paper: Paper, { AnswerList }: Result): boolean {
  const given = answersOf(paper).flatMap(({ DetailList }) => DetailList)
  const counted = AnswerList.flatMap(({ selectData }) => selectData)
  const [mine, theirs] = [given, counted].map((options) =>
    options
      .map(({ QuestionOptionID }) => QuestionOptionID)
      .sort()
      .join(),
  )
  return AnswerList.length > 0 && mine !== theirs
}

const submit = action<ExamAnswerItem[], ExamAnswerResult | null>('ExamAccountAnswerUpdate')
const loadAnalysis = action<string, ExamAnswerResult>('ExamAccountAnswerGetQuestionAnalysis')

/** Submits the answers. Returns null if the server accepts them without sending a result. */
export async function ExamAccountAnswerUpdate(paper: Paper, method: Submission): Promise<Result | null> {
  const result = await submit(answersOf(paper), { Callback: method })
  return result && prepareResult(result)
}

export const ExamAccountAnswerGetQuestionAnalysis = async (id: string): Promise<Result> =>
  prepareResult(await loadAnalysis(id))
