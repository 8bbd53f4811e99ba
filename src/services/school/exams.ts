import { ApplicationEx, PublicThumbEnum } from '@/app/objectStorage'
import { type PagedResult, post } from '@/app/request'
import { serverAction, type PagingFields, pagedAction } from '@/app/request/actions'
import { dayText, parseRecordTime } from '@/utils'
import { type ExamAnswer, readSavedExamAnswers } from './answers'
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
  type SubmissionMethod,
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

const loadExams = pagedAction<ExamFilter, ListedExam>('ExamGetPageAuthority')

export async function ExamGetPageAuthority(filter: ExamFilter, page: PagingFields): Promise<PagedResult<ShownExam>> {
  const answer = await loadExams(filter, page)
  return { ...answer, Items: answer.Items.map((exam) => ({ ...exam, ExamEndTimeText: dayText(exam.ExamEndTime) })) }
}

export const ExamAccountAnswerCheckIsShowAnalysis = serverAction<string, boolean>(
  'ExamAccountAnswerCheckIsShowAnalysis',
)

/** The page shows `thumb`; a tap opens `url`. An empty text stands for no picture. */
export type QuestionPicture = { thumb: string; url: string } | ''
type Pictured<Part> = Part & { pic: QuestionPicture }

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

export interface PaperWithAnswers {
  Exam: ExamPaper['Exam']
  questions: Question[]
}

/** Restores the answer that the phone has saved, without options that the paper no longer has. */
function answerIn({ Question, OptionList }: PaperQuestion, kept: ExamAnswer | undefined) {
  const isOffered = (id: unknown) => OptionList?.some(({ QuestionOptionID }) => QuestionOptionID === id)
  if (Question.Type === QUESTION_TYPE.SEVERAL)
    return { CheckboxValue: Array.isArray(kept) ? kept.filter(isOffered) : [] }
  return { RadioValue: isOffered(kept) ? (kept as string) : '' }
}

export function createPaperWithAnswers(
  { Exam, GroupList }: ExamPaper,
  kept: Record<string, ExamAnswer>,
): PaperWithAnswers {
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

const loadPaper = serverAction<string, ExamPaper>('ExamGetPaperInfo')

export const ExamGetPaperInfo = async (id: string): Promise<PaperWithAnswers> =>
  createPaperWithAnswers(await loadPaper(id), readSavedExamAnswers(id))

type Moment = string | number | null | undefined

/**
 * The whole seconds that the user still has for an exam; null without a limit. `limit` is in minutes. `begin` and `now`
 * are times of the server: the phone's clock may be wrong. If one of them is missing, the whole limit is left.
 */
export function examSecondsLeft(limit: number | null | undefined, begin: Moment, now: Moment): number | null {
  if (!limit) return null
  const passed = (parseRecordTime(now || NaN).getTime() - parseRecordTime(begin || NaN).getTime()) / 1000
  return Math.floor(60 * limit - (passed || 0))
}

/** Begins or continues an exam. Returns the seconds that are left, or null without a limit. */
export async function ExamAccountAnswerCreate({
  ExamID,
  ExamName,
  ExamLimitTime,
}: PaperWithAnswers['Exam']): Promise<number | null> {
  const { PostContent, Callback } = await post<{ BeginTime: string } | null>('ExamAccountAnswerCreate', {
    PostContent: { ExamID, ExamName },
  })
  return examSecondsLeft(ExamLimitTime, PostContent?.BeginTime, Callback as Moment)
}

const types: readonly number[] = Object.values(QUESTION_TYPE)

/** The options that the user can choose. A question of an unknown type has none. */
export const selectableOptions = ({ Question: { Type }, OptionList }: Question) =>
  types.includes(Type) ? OptionList : []

export const isQuestionAnswered = ({ RadioValue, CheckboxValue }: Question) =>
  Boolean(RadioValue || CheckboxValue?.length)

/** True for a required question without an answer. Questions without options never prevent the submission. */
export const isRequiredAnswerMissing = (question: Question) =>
  question.Question.IsMustAnswer && selectableOptions(question).length > 0 && !isQuestionAnswered(question)

export const examAnswersToSubmit = ({ Exam: { ExamID }, questions }: PaperWithAnswers): ExamAnswerItem[] =>
  questions.map(({ Question: { QuestionID }, RadioValue, CheckboxValue = [] }) => ({
    Question: { ExamID, QuestionID },
    DetailList: (RadioValue ? [RadioValue] : CheckboxValue).map((QuestionOptionID) => ({ QuestionOptionID })),
  }))

export interface AnalysedQuestion {
  Question: Pictured<AnsweredQuestion['Question']>
  rightData: Pictured<AnsweredOption>[]
  selectData: Pictured<AnsweredOption>[]
  IsError: boolean
}

export interface ExamResult extends Omit<ExamAnswerResult, 'AnswerList'> {
  AnswerList: AnalysedQuestion[]
}

const prepareResult = (result: ExamAnswerResult): ExamResult => ({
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
export function hasScoredOtherAnswers(paper: PaperWithAnswers, { AnswerList }: ExamResult): boolean {
  const given = examAnswersToSubmit(paper).flatMap(({ DetailList }) => DetailList)
  const counted = AnswerList.flatMap(({ selectData }) => selectData)
  const [mine, theirs] = [given, counted].map((options) =>
    options
      .map(({ QuestionOptionID }) => QuestionOptionID)
      .sort()
      .join(),
  )
  return AnswerList.length > 0 && mine !== theirs
}

const submit = serverAction<ExamAnswerItem[], ExamAnswerResult | null>('ExamAccountAnswerUpdate')
const loadAnalysis = serverAction<string, ExamAnswerResult>('ExamAccountAnswerGetQuestionAnalysis')

/** Submits the answers. Returns null if the server accepts them without sending a result. */
export async function ExamAccountAnswerUpdate(
  paper: PaperWithAnswers,
  method: SubmissionMethod,
  saveLocalTime: string,
): Promise<ExamResult | null> {
  const result = await submit(examAnswersToSubmit(paper), { Callback: method, saveLocalTime })
  return result && prepareResult(result)
}

export const ExamAccountAnswerGetQuestionAnalysis = async (id: string): Promise<ExamResult> =>
  prepareResult(await loadAnalysis(id))
