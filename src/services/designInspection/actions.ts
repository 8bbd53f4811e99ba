import type { DesignProblemModel } from './records'

/** What the phone and the sample server both go by: nothing here may need either of them. */

export const DESIGN_STATUS = {
  /** Waits for its principal. */
  OPEN: 1,
  /** Answered, waits for its re-inspection. */
  RECTIFIED: 2,
  CLOSED: 3,
  /** Registered, and not released yet. */
  UNASSIGNED: 4,
  VOID: 255,
} as const

/** What can happen to a problem; the numbers are those of its records. */
export const DESIGN_STEP = {
  CREATE: 1,
  COMMUNICATE: 2,
  REPLY: 3,
  AGREE: 4,
  DISAGREE: 5,
  VOID: 6,
  RELEASE: 7,
  EDIT: 8,
} as const

export type DesignStep = (typeof DESIGN_STEP)[keyof typeof DESIGN_STEP]

/** Authority codes. */
export const DESIGN_RIGHT = { INSPECT: '800119', VOID: '800120', RELEASE: '800121', SHARES: '300402' } as const

/** Leads to the list in which several problems are handed over; no step that is recorded under this number. */
export const HAND_OVER = 7

export interface DesignAction {
  id: number
  name: string
  isMain?: boolean
}

interface Rule extends DesignAction {
  allows(status: number): boolean
  /** The status afterwards, where it changes. */
  to?: number
  /** Whose turn it is; anybody's when absent. */
  person?: 'PrincipalID' | 'RetestID'
  right?: string
}

const { OPEN, RECTIFIED, CLOSED, VOID } = DESIGN_STATUS

const only =
  (...statuses: number[]) =>
  (status: number) =>
    statuses.includes(status)

/** In the order in which pages offer them. */
const rules: readonly Rule[] = [
  { id: DESIGN_STEP.REPLY, name: '整改回复', isMain: true, allows: only(OPEN), to: RECTIFIED, person: 'PrincipalID' },
  { id: HAND_OVER, name: '批量转派', allows: only(OPEN), person: 'PrincipalID' },
  { id: DESIGN_STEP.COMMUNICATE, name: '问题沟通', allows: only(OPEN, RECTIFIED) },
  {
    id: DESIGN_STEP.VOID,
    name: '作废问题',
    allows: (status) => status !== CLOSED && status !== VOID,
    to: VOID,
    right: DESIGN_RIGHT.VOID,
  },
  { id: DESIGN_STEP.AGREE, name: '同意销项', isMain: true, allows: only(RECTIFIED), to: CLOSED, person: 'RetestID' },
  { id: DESIGN_STEP.DISAGREE, name: '不同意销项', allows: only(RECTIFIED), to: OPEN, person: 'RetestID' },
]

export type JudgedDesignProblem = Pick<DesignProblemModel, 'Status' | 'PrincipalID' | 'RetestID'>

export interface DesignActor {
  ID: string
  holds(right: string): boolean
}

const ruleOf = (id: number) => rules.find((rule) => rule.id === id)

export const designStatusAllows = (id: number, status: number) => ruleOf(id)?.allows(status) ?? false

const isFor = ({ person, right }: Rule, problem: JudgedDesignProblem, user: DesignActor) =>
  (!person || problem[person] === user.ID) && (!right || user.holds(right))

export function designRoleAllows(id: number, problem: JudgedDesignProblem, user: DesignActor): boolean {
  const rule = ruleOf(id)
  return rule !== undefined && isFor(rule, problem, user)
}

/** What the user may do to the problem now. */
export const designActions = (problem: JudgedDesignProblem, user: DesignActor): DesignAction[] =>
  rules.filter((rule) => rule.allows(problem.Status) && isFor(rule, problem, user))

/** Undefined where the step leaves the status as it is. */
export const designStatusAfter = (id: number): number | undefined => ruleOf(id)?.to

/** Those who hold the right put a problem right, and release it, while nobody has been asked to settle it. */
export const canRelease = ({ Status }: Pick<DesignProblemModel, 'Status'>, user: DesignActor) =>
  Status === DESIGN_STATUS.UNASSIGNED && user.holds(DESIGN_RIGHT.RELEASE)
