import type { AcceptanceModel } from './records'

/** What the phone and the sample server both go by: nothing here may need either of them. */

export const ACCEPTANCE_STATUS = {
  /** Applied for, waits for the acceptor. */
  WAITING: 1,
  PASSED: 2,
  /** The applicant may apply again. */
  REJECTED: 200,
  VOID: 255,
  /** Nobody has applied for this place yet; made on the phone, never stored. */
  NONE: 300,
} as const

/** How an item is accepted: its `ProcessAcceptanceType`. */
export const BY_FLOOR = 1
export const BY_ROOM = 2

/** From here on a place is free. */
export const isFree = (status: number) => status >= ACCEPTANCE_STATUS.VOID

/** The kinds of entries in an acceptance's log. */
export const LOG_TYPE = { APPLIED: 1, PASSED: 2, ACCEPTOR_CHANGED: 3, REJECTED: 200, VOID: 255, UNKNOWN: 0 } as const

export const CHECK_RESULT = { SELF_PASSED: 1, SELF_FAILED: 2, PASSED: 3, FAILED: 4 } as const

/** What the form is for. */
export const MODE = { NEW: 0, ACCEPT: 1, APPLY_AGAIN: 2, READ: 3 } as const
export type Mode = (typeof MODE)[keyof typeof MODE]

/** Whether the form makes an application, for the first time or once more. */
export const isApplication = (mode: Mode) => mode === MODE.NEW || mode === MODE.APPLY_AGAIN

type Judged = Pick<AcceptanceModel, 'Status' | 'CreaterID' | 'AcceptanceAccountStr'>

const { WAITING, REJECTED } = ACCEPTANCE_STATUS

/** `otherwise`: a reopened draft is an application where nothing else holds, a stored acceptance can only be read. */
export function modeFor(
  { Status, CreaterID, AcceptanceAccountStr }: Judged,
  userId: string,
  otherwise: Mode = MODE.READ,
): Mode {
  // Some servers write it as text.
  const status = Number(Status)
  if (status === REJECTED && userId === CreaterID) return MODE.APPLY_AGAIN
  if (status === WAITING && userId === AcceptanceAccountStr) return MODE.ACCEPT
  return otherwise
}

/** Only a waiting acceptance can be voided, by its applicant or its acceptor, and with the right to do so. */
export const VOID_RIGHT = '130202'
export const canVoid = ({ Status, CreaterID, AcceptanceAccountStr }: Judged, userId: string) =>
  Number(Status) === WAITING && [CreaterID, AcceptanceAccountStr].includes(userId)

export const ACTION = {
  SAVE_DRAFT: 1,
  DELETE_DRAFT: 2,
  APPLY: 3,
  PASS: 4,
  REJECT: 5,
  VOID: 6,
  REASSIGN: 7,
} as const
export type FormAction = (typeof ACTION)[keyof typeof ACTION]

export interface FormState {
  mode: Mode
  model: Judged
  userId: string
  hasDraft: boolean
  /** Opened as an acceptance that the server has. */
  isStored: boolean
  mayVoid: boolean
}

/** What the form offers, in the order in which it stands there. */
export function formActions({ mode, model, userId, hasDraft, isStored, mayVoid }: FormState): FormAction[] {
  const isAcceptor = mode === MODE.ACCEPT
  const offers: [FormAction, boolean][] = [
    [ACTION.SAVE_DRAFT, mode === MODE.NEW || hasDraft],
    [ACTION.DELETE_DRAFT, hasDraft],
    [ACTION.APPLY, isApplication(mode)],
    [ACTION.PASS, isAcceptor],
    [ACTION.REJECT, isAcceptor],
    [ACTION.REASSIGN, isStored && isAcceptor],
    [ACTION.VOID, isStored && mayVoid && canVoid(model, userId)],
  ]
  return offers.filter(([, isOffered]) => isOffered).map(([action]) => action)
}

/** Whether an acceptance has taken, or takes, longer than the given hours. Times are instants in ms. */
export function isLate(
  { Status, declared, ended }: { Status: number; declared: number; ended: number },
  hours: number,
  now = Date.now(),
): boolean {
  const limit = hours * 3_600_000
  // Some servers write it as text.
  const status = Number(Status)
  if (status === WAITING) return now - declared > limit
  return (status === ACCEPTANCE_STATUS.PASSED || status === REJECTED) && ended - declared > limit
}
