import { refusalOf } from '@/app/request'
import { signedInUser } from '@/app/permissions'
import { byTime, timeText } from '@/utils'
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

/** Undefined where nobody else has touched the record. */
export function lastByOthers(happened: readonly Happening[]) {
  return byTime(happened.filter((each) => !each.isMessage && !isOwn(each))).at(-1)
}

/** How a page names what its user has before him, for the step that he takes on it. */
export const seenOf = (happened: readonly Happening[]): string => lastByOthers(happened)?.id ?? UNTOUCHED

/**
 * Fails with what is new since then. A step that names nothing goes as it is; and where the record takes it no more, or is
 * gone, the server has its own answer.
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
