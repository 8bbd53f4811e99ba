import { NativeUtil } from '@/native'

/** Id of the chosen option, or a list of ids if the question allows several. */
export type ExamAnswer = string | string[]

const KEY = 'cacheAnswer'

type Kept = Record<string, Record<string, ExamAnswer>>

const readAll = () => NativeUtil.storage<Kept>(KEY) ?? {}

/** The answers that this phone has saved for an exam, by the id of the question. */
export const readSavedExamAnswers = (exam: string): Record<string, ExamAnswer> => readAll()[exam] ?? {}

export function saveExamAnswer(exam: string, question: string, answer: ExamAnswer) {
  const all = readAll()
  NativeUtil.storage(KEY, { ...all, [exam]: { ...all[exam], [question]: answer } })
}

export function deleteSavedExamAnswers(exam: string) {
  const { [exam]: gone, ...rest } = readAll()
  if (gone) NativeUtil.storage(KEY, rest)
}
