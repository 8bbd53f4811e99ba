import { worksForOwner } from '../../config/organisations'
import type { CheckProblemModel } from './records'

// Phone and sample server share this file: import nothing here that runs only on one of them.

export const PROBLEM_STATUS = {
  /** The problem waits to be rectified. */
  OPEN: 1,
  /** The problem is rectified and waits to be inspected again. */
  RECTIFIED: 2,
  /** No user has been assigned yet to rectify the problem. */
  UNASSIGNED: 3,
  CLOSED: 8,
  RETURNED: 9,
  DONE: 200,
  VOID: 255,
} as const

/** `ProblemType`: the kind of inspection that found a problem. */
export const PROBLEM_TYPE = { DAILY: 1, SPECIAL: 2, SIDE_STATION: 5, EQUIPMENT: 7 } as const

/** `CheckProblemType`: the subject of a problem. `MEASURED`: found by measuring. */
export const CHECK_PROBLEM_TYPE = { QUALITY: 1, SAFETY: 2, MEASURED: 3 } as const

/** Steps on a problem, by their numbers in `ProblemTrackingType`. */
export const PROBLEM_STEP = {
  REGISTER: 1,
  COMMUNICATE: 2,
  REPLY: 3,
  AGREE: 4,
  DISAGREE: 5,
  VOID: 6,
  CLOSE: 7,
  ASSIGN: 8,
  RETURN: 9,
  TRANSFER: 10,
  CHANGE_DEADLINE: 11,
} as const

export type ProblemStepKind = (typeof PROBLEM_STEP)[keyof typeof PROBLEM_STEP]

type Role =
  | 'creator'
  | 'rectifier'
  | 'rectifyingFirm'
  | 'retester'
  | 'retestingFirm'
  | 'owner'
  /** The person liable for the special inspection that found the problem. */
  | 'liable'

interface Rule {
  from: readonly number[]
  /** The problem's status after the step; absent when the step doesn't change it. */
  to?: number
  /** The user needs one of these roles. Absent when the step needs no role. */
  roles?: readonly Role[]
}

const { OPEN, RECTIFIED, UNASSIGNED, CLOSED, DONE, VOID } = PROBLEM_STATUS

/** The statuses in which a problem still needs steps. */
export const UNFINISHED_PROBLEM_STATUSES: readonly number[] = [OPEN, RECTIFIED, UNASSIGNED]

const retesters: Role[] = ['creator', 'retester', 'retestingFirm']

/** In which statuses a step can be taken, and by whom. `allowedProblemSteps` returns the steps in this order. */
const rules = new Map<ProblemStepKind, Rule>([
  [PROBLEM_STEP.REPLY, { from: [OPEN], to: RECTIFIED, roles: ['rectifier', 'rectifyingFirm'] }],
  [PROBLEM_STEP.ASSIGN, { from: [UNASSIGNED], to: OPEN, roles: ['creator', 'owner', 'liable'] }],
  [PROBLEM_STEP.AGREE, { from: [RECTIFIED], to: DONE, roles: retesters }],
  [PROBLEM_STEP.DISAGREE, { from: [RECTIFIED], to: OPEN, roles: retesters }],
  [PROBLEM_STEP.COMMUNICATE, { from: UNFINISHED_PROBLEM_STATUSES }],
  [PROBLEM_STEP.TRANSFER, { from: [OPEN], roles: ['creator', 'rectifyingFirm'] }],
  [PROBLEM_STEP.VOID, { from: UNFINISHED_PROBLEM_STATUSES, to: VOID, roles: ['creator', 'owner'] }],
  [PROBLEM_STEP.CLOSE, { from: UNFINISHED_PROBLEM_STATUSES, to: CLOSED, roles: ['owner'] }],
  [PROBLEM_STEP.CHANGE_DEADLINE, { from: UNFINISHED_PROBLEM_STATUSES, roles: ['creator'] }],
])

/** Steps that can be taken without a network. */
export const offlineProblemSteps: readonly ProblemStepKind[] = [
  PROBLEM_STEP.COMMUNICATE,
  PROBLEM_STEP.REPLY,
  PROBLEM_STEP.AGREE,
  PROBLEM_STEP.DISAGREE,
  PROBLEM_STEP.VOID,
]

export type ProblemRoleFields = Pick<
  CheckProblemModel,
  'Status' | 'CreaterID' | 'RectificationID' | 'RectificationOrgID' | 'RetestID' | 'RetestOrgID'
>

/** The user who wants to take a step. */
export interface ActingUser {
  ID: string
  OrgModel: { id: string; OrgType: number }
}

function plays(role: Role, problem: ProblemRoleFields, user: ActingUser, liableId?: string | null): boolean {
  switch (role) {
    case 'creator':
      return problem.CreaterID === user.ID
    case 'rectifier':
      return problem.RectificationID === user.ID
    case 'rectifyingFirm':
      return problem.RectificationOrgID === user.OrgModel.id
    case 'retester':
      return problem.RetestID === user.ID
    case 'retestingFirm':
      return problem.RetestOrgID === user.OrgModel.id
    case 'owner':
      return worksForOwner(user)
    case 'liable':
      return liableId === user.ID
  }
}

export const problemStatusAllowsStep = (kind: ProblemStepKind, status: number) =>
  rules.get(kind)?.from.includes(status) ?? false

export function problemRoleAllowsStep(
  kind: ProblemStepKind,
  problem: ProblemRoleFields,
  user: ActingUser,
  liableId?: string | null,
): boolean {
  const rule = rules.get(kind)
  return rule !== undefined && (!rule.roles || rule.roles.some((role) => plays(role, problem, user, liableId)))
}

/**
 * The steps that the user may take on the problem now. `liableId`: the person liable for the special inspection that
 * found the problem.
 */
export function allowedProblemSteps(
  problem: ProblemRoleFields,
  user: ActingUser,
  liableId?: string | null,
): ProblemStepKind[] {
  return [...rules.keys()].filter(
    (kind) => problemStatusAllowsStep(kind, problem.Status) && problemRoleAllowsStep(kind, problem, user, liableId),
  )
}

/** The steps that the user may take on the problem now without a network. */
export const allowedOfflineProblemSteps = (problem: ProblemRoleFields, user: ActingUser) =>
  allowedProblemSteps(problem, user).filter((kind) => offlineProblemSteps.includes(kind))

/** The problem's status after the step; undefined when the step doesn't change it. */
export const problemStatusAfterStep = (kind: number): number | undefined => rules.get(kind as ProblemStepKind)?.to
