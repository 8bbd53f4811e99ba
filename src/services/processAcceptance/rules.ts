import type { AcceptanceModel } from './records'

// The phone and the sample server share this module, so it must not import code that only one of them can run.

export const ACCEPTANCE_STATUS = {
  /** The acceptor has to decide. */
  WAITING: 1,
  PASSED: 2,
  /** The applicant may apply again. */
  REJECTED: 200,
  VOID: 255,
  /** Only for the grid of floors: nothing was applied for, or not all rooms are accepted yet. */
  NONE: 300,
} as const

/** Values of `ProcessAcceptanceType`: an item is accepted floor by floor, or room by room. */
export const ACCEPTANCE_TYPE_BY_FLOOR = 1
export const ACCEPTANCE_TYPE_BY_ROOM = 2

/** Whether a place can be chosen for a new application: it has no acceptance yet, or the newest one is void. */
export const isPlaceFreeForAcceptance = (status: number) => status >= ACCEPTANCE_STATUS.VOID

/** Kinds of entries in the log of an acceptance. */
export const ACCEPTANCE_LOG_TYPE = {
  APPLIED: 1,
  PASSED: 2,
  ACCEPTOR_CHANGED: 3,
  REJECTED: 200,
  VOID: 255,
  UNKNOWN: 0,
} as const

export const POINT_CHECK_RESULT = { SELF_PASSED: 1, SELF_FAILED: 2, PASSED: 3, FAILED: 4 } as const

/** What the user can do in the form of an acceptance. */
export const ACCEPTANCE_FORM_MODE = { NEW: 0, ACCEPT: 1, APPLY_AGAIN: 2, READ: 3 } as const
export type AcceptanceFormMode = (typeof ACCEPTANCE_FORM_MODE)[keyof typeof ACCEPTANCE_FORM_MODE]

/** Whether the user applies for an acceptance in this mode: for the first time, or again after a rejection. */
export const isApplicationMode = (mode: AcceptanceFormMode) =>
  mode === ACCEPTANCE_FORM_MODE.NEW || mode === ACCEPTANCE_FORM_MODE.APPLY_AGAIN

type DecisionFields = Pick<AcceptanceModel, 'Status' | 'CreaterID' | 'AcceptanceAccountStr'>

const { WAITING, REJECTED } = ACCEPTANCE_STATUS

/** The mode in which the form opens for this user. Returns `otherwise` if he can neither decide nor apply again. */
export function acceptanceFormModeFor(
  { Status, CreaterID, AcceptanceAccountStr }: DecisionFields,
  userId: string,
  otherwise: AcceptanceFormMode = ACCEPTANCE_FORM_MODE.READ,
): AcceptanceFormMode {
  // Some servers send the status as text.
  const status = Number(Status)
  if (status === REJECTED && userId === CreaterID) return ACCEPTANCE_FORM_MODE.APPLY_AGAIN
  if (status === WAITING && userId === AcceptanceAccountStr) return ACCEPTANCE_FORM_MODE.ACCEPT
  return otherwise
}

/** The right to void acceptances. A user also has to pass `canVoidAcceptance`. */
export const VOID_ACCEPTANCE_RIGHT = '130202'
export const canVoidAcceptance = ({ Status, CreaterID, AcceptanceAccountStr }: DecisionFields, userId: string) =>
  Number(Status) === WAITING && [CreaterID, AcceptanceAccountStr].includes(userId)

export const ACCEPTANCE_FORM_ACTION = {
  SAVE_DRAFT: 1,
  DELETE_DRAFT: 2,
  APPLY: 3,
  PASS: 4,
  REJECT: 5,
  VOID: 6,
  REASSIGN: 7,
} as const
export type AcceptanceFormAction = (typeof ACCEPTANCE_FORM_ACTION)[keyof typeof ACCEPTANCE_FORM_ACTION]

export interface AcceptanceFormState {
  mode: AcceptanceFormMode
  model: DecisionFields
  userId: string
  hasDraft: boolean
  /** The form shows an acceptance from the server, not a new application or a draft. */
  isStored: boolean
  mayVoid: boolean
}

/** The actions that the form offers, in the order of its buttons. */
export function acceptanceFormActions({
  mode,
  model,
  userId,
  hasDraft,
  isStored,
  mayVoid,
}: AcceptanceFormState): AcceptanceFormAction[] {
  const isAcceptor = mode === ACCEPTANCE_FORM_MODE.ACCEPT
  const offers: [AcceptanceFormAction, boolean][] = [
    [ACCEPTANCE_FORM_ACTION.SAVE_DRAFT, mode === ACCEPTANCE_FORM_MODE.NEW || hasDraft],
    [ACCEPTANCE_FORM_ACTION.DELETE_DRAFT, hasDraft],
    [ACCEPTANCE_FORM_ACTION.APPLY, isApplicationMode(mode)],
    [ACCEPTANCE_FORM_ACTION.PASS, isAcceptor],
    [ACCEPTANCE_FORM_ACTION.REJECT, isAcceptor],
    [ACCEPTANCE_FORM_ACTION.REASSIGN, isStored && isAcceptor],
    [ACCEPTANCE_FORM_ACTION.VOID, isStored && mayVoid && canVoidAcceptance(model, userId)],
  ]
  return offers.filter(([, isOffered]) => isOffered).map(([action]) => action)
}

/**
 * Whether the acceptor needed more than `hours` to decide, or still hasn't decided after that time. `declared` and
 * `ended` are in ms.
 */
export function isAcceptanceLate(
  { Status, declared, ended }: { Status: number; declared: number; ended: number },
  hours: number,
  now = Date.now(),
): boolean {
  const limit = hours * 3_600_000
  // Some servers send the status as text.
  const status = Number(Status)
  if (status === WAITING) return now - declared > limit
  return (status === ACCEPTANCE_STATUS.PASSED || status === REJECTED) && ended - declared > limit
}
