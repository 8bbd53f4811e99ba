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
export const ACCEPTED_BY_FLOOR = 1
export const ACCEPTED_BY_ROOM = 2

/** Whether a place can be chosen for a new application: it has none yet, or the newest one is void. */
export const isPlaceFree = (status: number) => status >= ACCEPTANCE_STATUS.VOID

/** Kinds of entries in the log of an acceptance. */
export const LOG_TYPE = { APPLIED: 1, PASSED: 2, ACCEPTOR_CHANGED: 3, REJECTED: 200, VOID: 255, UNKNOWN: 0 } as const

export const CHECK_RESULT = { SELF_PASSED: 1, SELF_FAILED: 2, PASSED: 3, FAILED: 4 } as const

/** What the user can do in the form of an acceptance. */
export const FORM_MODE = { NEW: 0, ACCEPT: 1, APPLY_AGAIN: 2, READ: 3 } as const
export type FormMode = (typeof FORM_MODE)[keyof typeof FORM_MODE]

/** Whether the user applies for an acceptance in this mode: for the first time, or again after a rejection. */
export const isApplication = (mode: FormMode) => mode === FORM_MODE.NEW || mode === FORM_MODE.APPLY_AGAIN

type DecisionFields = Pick<AcceptanceModel, 'Status' | 'CreaterID' | 'AcceptanceAccountStr'>

const { WAITING, REJECTED } = ACCEPTANCE_STATUS

/**
 * The mode in which the form opens for this user. `otherwise` is the mode if he can neither decide nor apply again:
 * `NEW` for a draft.
 */
export function formModeFor(
  { Status, CreaterID, AcceptanceAccountStr }: DecisionFields,
  userId: string,
  otherwise: FormMode = FORM_MODE.READ,
): FormMode {
  // Some servers send the status as text.
  const status = Number(Status)
  if (status === REJECTED && userId === CreaterID) return FORM_MODE.APPLY_AGAIN
  if (status === WAITING && userId === AcceptanceAccountStr) return FORM_MODE.ACCEPT
  return otherwise
}

/** The right to void acceptances. A user also has to pass `canVoid`. */
export const VOID_RIGHT = '130202'
export const canVoid = ({ Status, CreaterID, AcceptanceAccountStr }: DecisionFields, userId: string) =>
  Number(Status) === WAITING && [CreaterID, AcceptanceAccountStr].includes(userId)

export const FORM_ACTION = {
  SAVE_DRAFT: 1,
  DELETE_DRAFT: 2,
  APPLY: 3,
  PASS: 4,
  REJECT: 5,
  VOID: 6,
  REASSIGN: 7,
} as const
export type FormAction = (typeof FORM_ACTION)[keyof typeof FORM_ACTION]

export interface FormState {
  mode: FormMode
  model: DecisionFields
  userId: string
  hasDraft: boolean
  /** The form shows an acceptance from the server, not a new application or a draft. */
  isStored: boolean
  mayVoid: boolean
}

/** The actions that the form offers, in the order of its buttons. */
export function formActions({ mode, model, userId, hasDraft, isStored, mayVoid }: FormState): FormAction[] {
  const isAcceptor = mode === FORM_MODE.ACCEPT
  const offers: [FormAction, boolean][] = [
    [FORM_ACTION.SAVE_DRAFT, mode === FORM_MODE.NEW || hasDraft],
    [FORM_ACTION.DELETE_DRAFT, hasDraft],
    [FORM_ACTION.APPLY, isApplication(mode)],
    [FORM_ACTION.PASS, isAcceptor],
    [FORM_ACTION.REJECT, isAcceptor],
    [FORM_ACTION.REASSIGN, isStored && isAcceptor],
    [FORM_ACTION.VOID, isStored && mayVoid && canVoid(model, userId)],
  ]
  return offers.filter(([, isOffered]) => isOffered).map(([action]) => action)
}

/**
 * Whether the decision took longer than the given hours, or has been awaited for longer. `declared` and `ended` are in
 * ms.
 */
export function isLate(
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
