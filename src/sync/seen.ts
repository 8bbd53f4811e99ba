import { refusalOf, RESPONSE_STATE } from '@/app/request'
import { signedInUser } from '@/app/permissions'
import { sortedByCreateTime, timeText } from '@/utils'
import { shortenText } from '@/utils/texts'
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

/** In characters. */
const NAME_LENGTH = 20

/** Stands for the id of the last event when the record has none. */
const UNTOUCHED = 'untouched'

/**
 * Stands for the id of the last event when the user has ticked the record in a list, and hasn't seen its events: his
 * step is only late if the record no longer allows it.
 */
export const TICKED_IN_LIST = 'ticked in a list'

/** True for an event caused by the user himself: it is no news to him, even if the server's response got lost. */
export function isOwnEvent({ CreaterID, CreaterName }: RecordEvent) {
  const user = signedInUser()
  return CreaterID ? CreaterID === user?.ID : Boolean(CreaterName) && CreaterName === user?.UserName
}

/** The last event caused by another user; undefined if there is none. Messages don't count. */
export function lastEventByOthers(happened: readonly RecordEvent[]) {
  return sortedByCreateTime(happened.filter((each) => !each.isMessage && !isOwnEvent(each))).at(-1)
}

/** A record as the server has it when a user is about to send a step on it. */
export interface RecordBeforeStep {
  /** How the user knows the record: he may have ticked several. */
  name?: string | null
  happened: readonly RecordEvent[]
  /** False if the record no longer allows this step of the user. Default: true. */
  allowsStep?: boolean
  /** False if the step is sent for the first time: the user's own new events are then other steps. Default: true. */
  mayHaveArrived?: boolean
  /**
   * The text in the `kind` of the event that this step causes: the user's other events are then other steps. If absent,
   * any new event of the user counts as this step.
   */
  stepText?: string
}

/** The id of the last event that the user has seen, to notice newer events before his next step. */
export const lastSeenEventId = (happened: readonly RecordEvent[]): string =>
  sortedByCreateTime(happened).at(-1)?.id ?? UNTOUCHED

/**
 * Returns the event that makes the user's step late: another user has caused it, and the step would undo it. `seen` is
 * the return value of `lastSeenEventId` when the user began the step, or `TICKED_IN_LIST`.
 *
 * Returns undefined if the step itself is among the events since `seen`: its response was lost, and the server
 * recognises the repeated request, even if other users have gone on since.
 */
export function findOvertakingEvent(
  { happened, allowsStep = true, mayHaveArrived = true, stepText }: RecordBeforeStep,
  seen: string,
): RecordEvent | undefined {
  const events = sortedByCreateTime(happened)
  // Events with the same time have no order: phone and server may list them differently.
  const time = events.find(({ id }) => id === seen)?.CreateTime
  const isTicked = seen === TICKED_IN_LIST
  const unseen = isTicked ? [] : events.slice(events.findLastIndex((each) => each.CreateTime === time) + 1)
  const isThisStep = (event: RecordEvent) => isOwnEvent(event) && (!stepText || event.kind.text === stepText)
  // Lists offer a record for ticking only until the user has taken the step, so any such event is this step.
  if (mayHaveArrived && (isTicked && stepText ? events : unseen).some(isThisStep)) return undefined
  const last = (allowsStep ? unseen : events).findLast(({ isMessage }) => !isMessage)
  return last && !isOwnEvent(last) ? last : undefined
}

/**
 * Throws if the user's step is late, since some servers accept any step: a `ChangedByOthersError` if he can still take
 * the step once he knows the other user's, otherwise a refusal like that of a server. Does nothing without `seen`. Also
 * passes if `read` is refused: the server then refuses the step, too.
 */
export async function assertStepNotLate(
  seen: string | null | undefined,
  read: () => Promise<RecordBeforeStep>,
  find = findOvertakingEvent,
): Promise<void> {
  if (!seen) return
  const record = await read().catch((error: unknown) => {
    if (refusalOf(error)) return null
    throw error
  })
  const news = record && find(record, seen)
  if (!news) return
  const error = new ChangedByOthersError(news)
  if (record.allowsStep !== false) throw error
  const Msg = [record.name && `“${shortenText(record.name, NAME_LENGTH)}”：`, error.message].join('')
  throw { data: { State: RESPONSE_STATE.ALREADY_HANDLED, Msg } }
}
