import type { DesignProblemModel } from './records'

// Phone and sample server share this file: import nothing here that runs only on one of them.

export const DESIGN_PROBLEM_STATUS = {
  /** The problem waits for a reply from its principal. */
  OPEN: 1,
  /** The principal has replied, and the problem waits to be inspected again. */
  RECTIFIED: 2,
  CLOSED: 3,
  /** Registered, but not yet released to its principal. */
  UNASSIGNED: 4,
  VOID: 255,
} as const

/** Steps on a problem, by their numbers in `ProblemTrackingType`. */
export const DESIGN_PROBLEM_STEP = {
  CREATE: 1,
  COMMUNICATE: 2,
  REPLY: 3,
  AGREE: 4,
  DISAGREE: 5,
  VOID: 6,
  RELEASE: 7,
  EDIT: 8,
} as const

export type DesignStep = (typeof DESIGN_PROBLEM_STEP)[keyof typeof DESIGN_PROBLEM_STEP]

/** Authority codes of the rights for design inspections. */
export const DESIGN_INSPECTION_RIGHT = {
  INSPECT: '800119',
  VOID: '800120',
  RELEASE: '800121',
  SHARES: '300402',
} as const

/** Number of the action that opens the list for transferring several problems. In stored steps, 7 means `RELEASE`. */
export const TRANSFER_LIST_ACTION = 7

export interface DesignAction {
  id: number
  name: string
  isMain?: boolean
}

interface Rule extends DesignAction {
  allows(status: number): boolean
  /** The problem's status after the step; absent when the step doesn't change it. */
  to?: number
  /** The problem's field that holds the id of the user who may take the step. If absent, only `right` decides. */
  person?: 'PrincipalID' | 'RetestID'
  right?: string
}

const { OPEN, RECTIFIED, CLOSED, VOID } = DESIGN_PROBLEM_STATUS

const only =
  (...statuses: number[]) =>
  (status: number) =>
    statuses.includes(status)

/** Who may take which action in which status, in the order in which pages offer the actions. */
const rules: readonly Rule[] = [
  {
    id: DESIGN_PROBLEM_STEP.REPLY,
    name: '整改回复',
    isMain: true,
    allows: only(OPEN),
    to: RECTIFIED,
    person: 'PrincipalID',
  },
  { id: TRANSFER_LIST_ACTION, name: '批量转派', allows: only(OPEN), person: 'PrincipalID' },
  { id: DESIGN_PROBLEM_STEP.COMMUNICATE, name: '问题沟通', allows: only(OPEN, RECTIFIED) },
  {
    id: DESIGN_PROBLEM_STEP.VOID,
    name: '作废问题',
    allows: (status) => status !== CLOSED && status !== VOID,
    to: VOID,
    right: DESIGN_INSPECTION_RIGHT.VOID,
  },
  {
    id: DESIGN_PROBLEM_STEP.AGREE,
    name: '同意销项',
    isMain: true,
    allows: only(RECTIFIED),
    to: CLOSED,
    person: 'RetestID',
  },
  { id: DESIGN_PROBLEM_STEP.DISAGREE, name: '不同意销项', allows: only(RECTIFIED), to: OPEN, person: 'RetestID' },
]

export type DesignProblemRoleFields = Pick<DesignProblemModel, 'Status' | 'PrincipalID' | 'RetestID'>

export interface ActingDesignUser {
  ID: string
  hasRight(right: string): boolean
}

const ruleOf = (id: number) => rules.find((rule) => rule.id === id)

export const designStatusAllowsStep = (id: number, status: number) => ruleOf(id)?.allows(status) ?? false

const isFor = ({ person, right }: Rule, problem: DesignProblemRoleFields, user: ActingDesignUser) =>
  (!person || problem[person] === user.ID) && (!right || user.hasRight(right))

export function designRoleAllowsStep(id: number, problem: DesignProblemRoleFields, user: ActingDesignUser): boolean {
  const rule = ruleOf(id)
  return rule !== undefined && isFor(rule, problem, user)
}

/** The actions that the user may take on the problem now. */
export const allowedDesignActions = (problem: DesignProblemRoleFields, user: ActingDesignUser): DesignAction[] =>
  rules.filter((rule) => rule.allows(problem.Status) && isFor(rule, problem, user))

/** The problem's status after a step; undefined when the step doesn't change it. Not for `RELEASE`. */
export const designStatusAfterStep = (id: number): number | undefined => ruleOf(id)?.to

/** Whether the user may correct the problem and release it to its principal. */
export const canReleaseDesignProblem = ({ Status }: Pick<DesignProblemModel, 'Status'>, user: ActingDesignUser) =>
  Status === DESIGN_PROBLEM_STATUS.UNASSIGNED && user.hasRight(DESIGN_INSPECTION_RIGHT.RELEASE)
