import { NativeUtil } from '@/native'

/** Id of the chosen option, or a list of ids if the question allows several. */
export type Answer = string | string[]

const KEY = 'cacheAnswer'

type Kept = Record<string, Record<string, Answer>>

const readAll = () => NativeUtil.storage<Kept>(KEY) ?? {}

/** The answers of an exam that isn't submitted yet, by the id of the question. */
export const keptAnswers = (exam: string): Record<string, Answer> => readAll()[exam] ?? {}

export function keepAnswer(exam: string, question: string, answer: Answer) {
  const all = readAll()
  NativeUtil.storage(KEY, { ...all, [exam]: { ...all[exam], [question]: answer } })
}

export function forgetAnswers(exam: string) {
  const { [exam]: gone, ...rest } = readAll()
  if (gone) NativeUtil.storage(KEY, rest)
}
