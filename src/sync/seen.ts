import { refusalOf } from '@/app/request'
import { signedInUser } from '@/app/permissions'
import { byTime, timeText } from '@/utils'
import { beginningOf } from '@/utils/texts'
import { UserError } from '@/utils/userError'

/** Something that was done to a record. */
export interface Happening {
  id: string
  /** In words: "整改回复". */
  kind: { text: string; color?: string }
  CreaterID?: string | null
  CreaterName?: string | null
  CreateTime: string
  text?: string | null
  /** Addresses. */
  pictures?: readonly string[]
  /** Whoever decides without it decides the same. */
  isMessage?: boolean
}

/** Somebody else has gone on with the record, so that a step would count for what its author never saw. */
export class Overtaken extends UserError {
  constructor(readonly news: Happening) {
    const time = timeText(news.CreateTime, 'MM-dd hh:mm')
    super(`${news.CreaterName || '其他人'}已${time && `于${time}`}${news.kind.text}`)
  }
}

/** What a record names that nobody else has touched. */
const UNTOUCHED = 'untouched'

/** The user knows what he did himself, also where the answer to it got lost. */
export function isOwn({ CreaterID, CreaterName }: Happening) {
  const user = signedInUser()
  return CreaterID ? CreaterID === user?.ID : Boolean(CreaterName) && CreaterName === user?.UserName
}

/** What the record stands at, whoever has done it. Null where that was the user himself. */
export function othersDecision(happened: readonly Happening[]) {
  const last = byTime(happened.filter((each) => !each.isMessage)).at(-1)
  return last && !isOwn(last) ? last : null
}

/** Undefined where nobody else has touched the record. */
export function lastByOthers(happened: readonly Happening[]) {
  return byTime(happened.filter((each) => !each.isMessage && !isOwn(each))).at(-1)
}

/** How a page names what its user has before him, for the step that he takes on it. */
export const seenOf = (happened: readonly Happening[]): string => lastByOthers(happened)?.id ?? UNTOUCHED

/**
 * Fails with what is new since then. Steps that were begun before the phone noted what their author saw go as they are; and
 * where the record takes the step no more, or is gone, the server has its own answer.
 */
export async function assertSeen(
  seen: string | null | undefined,
  read: () => Promise<readonly Happening[] | null>,
  newest: (happened: readonly Happening[]) => Happening | undefined = lastByOthers,
): Promise<void> {
  if (!seen) return
  const happened = await read().catch((error: unknown) => {
    if (refusalOf(error)) return null
    throw error
  })
  const last = happened && newest(happened)
  if (last && last.id !== seen) throw new Overtaken(last)
}

/** What others have done to one of several records that were ticked in a list. */
export interface RecordNews {
  id: string
  /** How the user knows the record. */
  name: string
  news: Happening
}

/** More of them nobody reads in passing. */
const TOLD = 3

export class SeveralOvertaken extends UserError {
  constructor(readonly records: readonly RecordNews[]) {
    const told = records
      .slice(0, TOLD)
      .map(({ name, news }) => `“${beginningOf(name, 20)}”${new Overtaken(news).message}`)
    super(told.join('；') + (records.length > TOLD ? `；等${records.length}项` : ''))
  }
}

/** How many records are read at the same time. */
const TOGETHER = 6

/** The answers come in the order of the records, which may be hundreds. */
export async function ofEach<Answer>(ids: readonly string[], read: (id: string) => Promise<Answer>): Promise<Answer[]> {
  const answers: Answer[] = []
  for (let first = 0; first < ids.length; first += TOGETHER)
    answers.push(...(await Promise.all(ids.slice(first, first + TOGETHER).map(read))))
  return answers
}

/** The same as `assertSeen` for records that are dealt with together: fails with what is new of each. */
export async function assertAllSeen(ids: readonly string[], newsOf: (id: string) => Promise<RecordNews | null>) {
  const records = (await ofEach(ids, newsOf)).filter((news) => news !== null)
  if (records.length) throw new SeveralOvertaken(records)
}
