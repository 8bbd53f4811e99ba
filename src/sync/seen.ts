import { refusalOf } from '@/app/request'
import { signedInUser } from '@/app/permissions'
import { sortedByCreateTime, timeText } from '@/utils'
import { UserError } from '@/utils/userError'

/** An event in the history of a record, such as a reply or an approval. */
export interface RecordEvent {
  id: string
  /** `text` names the event for the user: "整改回复". */
  kind: { text: string; color?: string }
  CreaterID?: string | null
  CreaterName?: string | null
  CreateTime: string
  text?: string | null
  /** Addresses of its pictures. */
  pictures?: readonly string[]
  /** The event is only a message: a decision made without knowing it is still valid. */
  isMessage?: boolean
}

/** Thrown when another user has changed the record since the author of a step last saw it. */
export class ChangedByOthersError extends UserError {
  constructor(readonly news: RecordEvent) {
    const time = timeText(news.CreateTime, 'MM-dd hh:mm')
    super(`${news.CreaterName || '其他人'}已${time && `于${time}`}${news.kind.text}`)
  }
}

/** Stands for the id of the last event when no other user has changed the record. */
const UNTOUCHED = 'untouched'

/** True for an event caused by the user himself: it is no news to him, even if the server's response got lost. */
export function isOwnEvent({ CreaterID, CreaterName }: RecordEvent) {
  const user = signedInUser()
  return CreaterID ? CreaterID === user?.ID : Boolean(CreaterName) && CreaterName === user?.UserName
}

/** The last event caused by another user; undefined if there is none. Messages don't count. */
export function lastEventByOthers(happened: readonly RecordEvent[]) {
  return sortedByCreateTime(happened.filter((each) => !each.isMessage && !isOwnEvent(each))).at(-1)
}

/** The step that the user is about to send. */
interface OwnStep {
  /** The return value of `lastSeenEventId` when the user began the step. */
  seen?: string | null
  /** The text of `RecordEvent.kind` for such a step. If absent, any event of the user counts as this step. */
  kind?: string
}

/**
 * For a record that no longer allows the user's step: returns the last event if another user has caused it. Messages
 * don't count. Returns undefined if the user has caused it, or if `step` has already arrived: its response was lost,
 * and the server recognises the repeated request, even if other users have gone on since.
 */
export function lastEventUnlessOwn(happened: readonly RecordEvent[], step?: OwnStep): RecordEvent | undefined {
  const events = sortedByCreateTime(happened)
  const last = events.filter((each) => !each.isMessage).at(-1)
  if (!last || isOwnEvent(last)) return undefined
  if (!step) return last
  const unseen = events.slice(events.findIndex(({ id }) => id === step.seen) + 1)
  const hasArrived = unseen.some((each) => isOwnEvent(each) && (!step.kind || each.kind.text === step.kind))
  return hasArrived ? undefined : last
}

/** Throws if `lastEventUnlessOwn` returns an event: the user's step would undo the other user's. */
export function assertNotOvertaken(happened: readonly RecordEvent[], step: OwnStep): void {
  const last = lastEventUnlessOwn(happened, step)
  if (last) throw new ChangedByOthersError(last)
}

/** The id of the last event caused by another user, to notice newer events before the user's next step. */
export const lastSeenEventId = (happened: readonly RecordEvent[]): string =>
  lastEventByOthers(happened)?.id ?? UNTOUCHED

/**
 * Throws if another user has changed the record since the event `seen`. Does nothing without `seen`. Also passes if
 * `read` returns null or is refused: the server then refuses the step itself.
 */
export async function assertNoNewEvents(
  seen: string | null | undefined,
  read: () => Promise<readonly RecordEvent[] | null>,
  newest: (happened: readonly RecordEvent[]) => RecordEvent | undefined = lastEventByOthers,
): Promise<void> {
  if (!seen) return
  const happened = await read().catch((error: unknown) => {
    if (refusalOf(error)) return null
    throw error
  })
  const last = happened && newest(happened)
  if (last && last.id !== seen) throw new ChangedByOthersError(last)
}
