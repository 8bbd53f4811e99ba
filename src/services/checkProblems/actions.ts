import { isOwner } from '../../config/organisations'
import type { CheckProblemModel } from './records'

/** What the phone and the sample server both go by: nothing here may need either of them. */

export const PROBLEM_STATUS = {
  /** Waits for its rectification. */
  OPEN: 1,
  /** Rectified, waits for its re-inspection. */
  RECTIFIED: 2,
  /** Waits for somebody who has to rectify it. */
  UNASSIGNED: 3,
  CLOSED: 8,
  RETURNED: 9,
  DONE: 200,
  VOID: 255,
} as const

/** `ProblemType`: the kind of inspection that found a problem. */
export const PROBLEM_TYPE = { DAILY: 1, SPECIAL: 2, SIDE_STATION: 5, EQUIPMENT: 7 } as const

/** `CheckProblemType`: what a problem is about. A problem found by measuring has a type of its own. */
export const CHECK_PROBLEM_TYPE = { QUALITY: 1, SAFETY: 2, MEASURED: 3 } as const

/** What can happen to a problem; the numbers are those of its records. */
export const STEP = {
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

export type StepKind = (typeof STEP)[keyof typeof STEP]

type Role =
  | 'creator'
  | 'rectifier'
  | 'rectifyingFirm'
  | 'retester'
  | 'retestingFirm'
  | 'owner'
  /** The person liable of the batch from which a problem of a special inspection comes. */
  | 'liable'

interface Rule {
  from: readonly number[]
  /** The status afterwards, where it changes. */
  to?: number
  /** One of them is enough; anybody when absent. */
  roles?: readonly Role[]
}

const { OPEN, RECTIFIED, UNASSIGNED, CLOSED, DONE, VOID } = PROBLEM_STATUS

/** In these a problem needs somebody; in the others it has come to its end. */
export const OPEN_STATUSES: readonly number[] = [OPEN, RECTIFIED, UNASSIGNED]

const retesters: Role[] = ['creator', 'retester', 'retestingFirm']

/** In the order in which pages offer them. */
const rules = new Map<StepKind, Rule>([
  [STEP.REPLY, { from: [OPEN], to: RECTIFIED, roles: ['rectifier', 'rectifyingFirm'] }],
  [STEP.ASSIGN, { from: [UNASSIGNED], to: OPEN, roles: ['creator', 'owner', 'liable'] }],
  [STEP.AGREE, { from: [RECTIFIED], to: DONE, roles: retesters }],
  [STEP.DISAGREE, { from: [RECTIFIED], to: OPEN, roles: retesters }],
  [STEP.COMMUNICATE, { from: OPEN_STATUSES }],
  [STEP.TRANSFER, { from: [OPEN], roles: ['creator', 'rectifyingFirm'] }],
  [STEP.VOID, { from: OPEN_STATUSES, to: VOID, roles: ['creator', 'owner'] }],
  [STEP.CLOSE, { from: OPEN_STATUSES, to: CLOSED, roles: ['owner'] }],
  [STEP.CHANGE_DEADLINE, { from: OPEN_STATUSES, roles: ['creator'] }],
])

/** Those that can be taken without a network. */
export const phoneSteps: readonly StepKind[] = [STEP.COMMUNICATE, STEP.REPLY, STEP.AGREE, STEP.DISAGREE, STEP.VOID]

export type JudgedProblem = Pick<
  CheckProblemModel,
  'Status' | 'CreaterID' | 'RectificationID' | 'RectificationOrgID' | 'RetestID' | 'RetestOrgID'
>

/** Who wants to act: the user as the phone stores him. */
export interface Actor {
  ID: string
  OrgModel: { id: string; OrgType: number }
}

function plays(role: Role, problem: JudgedProblem, user: Actor, liableId?: string | null): boolean {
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
      return isOwner(user)
    case 'liable':
      return liableId === user.ID
  }
}

export const statusAllows = (kind: StepKind, status: number) => rules.get(kind)?.from.includes(status) ?? false

export function roleAllows(kind: StepKind, problem: JudgedProblem, user: Actor, liableId?: string | null): boolean {
  const rule = rules.get(kind)
  return rule !== undefined && (!rule.roles || rule.roles.some((role) => plays(role, problem, user, liableId)))
}

/** What the user may do to the problem now. `liableId` counts for problems of a special inspection. */
export function allowedSteps(problem: JudgedProblem, user: Actor, liableId?: string | null): StepKind[] {
  return [...rules.keys()].filter(
    (kind) => statusAllows(kind, problem.Status) && roleAllows(kind, problem, user, liableId),
  )
}

/** The same without a network. */
export const allowedPhoneSteps = (problem: JudgedProblem, user: Actor) =>
  allowedSteps(problem, user).filter((kind) => phoneSteps.includes(kind))

/** Undefined where the step leaves the status as it is. */
export const statusAfter = (kind: number): number | undefined => rules.get(kind as StepKind)?.to
