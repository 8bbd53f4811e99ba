import { NativeUtil } from '@/native'

/** The chosen option, or all of them where several may be right. */
export type Answer = string | string[]

const KEY = 'cacheAnswer'

type Kept = Record<string, Record<string, Answer>>

const readAll = () => NativeUtil.storage<Kept>(KEY) ?? {}

/** What the user has answered in an exam that he hasn't handed in, by question. */
export const keptAnswers = (exam: string): Record<string, Answer> => readAll()[exam] ?? {}

export function keepAnswer(exam: string, question: string, answer: Answer) {
  const all = readAll()
  NativeUtil.storage(KEY, { ...all, [exam]: { ...all[exam], [question]: answer } })
}

export function forgetAnswers(exam: string) {
  const { [exam]: gone, ...rest } = readAll()
  if (gone) NativeUtil.storage(KEY, rest)
}
