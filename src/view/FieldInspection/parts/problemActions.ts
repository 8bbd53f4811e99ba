import { signedInUser } from '@/app/permissions'
import type { RecordAction } from '@/components/detail'
import { NativeUtil } from '@/native'
import {
  allowedOfflineProblemSteps,
  allowedProblemSteps,
  type ShownProblem,
  PROBLEM_STEP,
  type ProblemStepKind,
} from '@/services/checkProblems'

/** The event that makes the problem's page reload after a step was sent. */
export const REFRESH_DATE_KEY = '_f_c_r_d_k_'
const RECTIFICATION_INFO_SESSION_KEY = '_f_c_r_i_s_k_'
const ASSIGN_PROBLEM_SESSION_KEY = '_f_c_a_p_s_k_'

const texts: Partial<Record<ProblemStepKind, string>> = {
  [PROBLEM_STEP.REPLY]: '完成整改',
  [PROBLEM_STEP.ASSIGN]: '问题指派',
  [PROBLEM_STEP.AGREE]: '同意销项',
  [PROBLEM_STEP.DISAGREE]: '不同意销项',
  [PROBLEM_STEP.COMMUNICATE]: '问题沟通',
  [PROBLEM_STEP.TRANSFER]: '问题转派',
  [PROBLEM_STEP.VOID]: '问题作废',
  [PROBLEM_STEP.CLOSE]: '关闭问题',
  [PROBLEM_STEP.CHANGE_DEADLINE]: '调整整改期限',
}

/** Steps that are buttons. The others are in the menu. */
const mainSteps: ProblemStepKind[] = [PROBLEM_STEP.REPLY, PROBLEM_STEP.ASSIGN, PROBLEM_STEP.AGREE]

function openStep(kind: ProblemStepKind, problem: ShownProblem, seen: string) {
  const { CheckProblemID: id, ProID: pid, ProOrgID: oid, ContractorsID, ContractorsName, RectificationDate } = problem
  const answer = { call: REFRESH_DATE_KEY, parent: 'checkProblemDetail', seen }
  const query = { id, pid, session: RECTIFICATION_INFO_SESSION_KEY, ...answer }
  switch (kind) {
    case PROBLEM_STEP.ASSIGN:
      NativeUtil.session(ASSIGN_PROBLEM_SESSION_KEY, [id])
      return NativeUtil.openPage('assignProblem', { session: ASSIGN_PROBLEM_SESSION_KEY, pid, oid, ...answer })
    case PROBLEM_STEP.TRANSFER:
      NativeUtil.session(RECTIFICATION_INFO_SESSION_KEY, { CheckProblemID: id, ContractorsID, ContractorsName })
      return NativeUtil.openPage('transferProblem', query)
    case PROBLEM_STEP.CHANGE_DEADLINE:
      return NativeUtil.openPage('changeRectificationDate', { ...query, date: RectificationDate })
    default:
      return NativeUtil.openPage('problemChildCommit', { ...query, type: kind })
  }
}

const openPhoneStep = (ProblemTrackingType: ProblemStepKind, { CheckProblemID }: ShownProblem, seen: string) =>
  NativeUtil.openPage('problemCommunicate', { CheckProblemID, ProblemTrackingType, seen })

/**
 * The actions that the user can take now. Without `hasServer`, only those that can be sent later. `seen` is the id of
 * the last event that he has seen.
 */
export function allowedProblemActions(
  problem: ShownProblem,
  seen: string,
  hasServer: boolean,
  liableId?: string | null,
): RecordAction[] {
  const user = signedInUser()
  if (!user) return []
  const kinds = hasServer ? allowedProblemSteps(problem, user, liableId) : allowedOfflineProblemSteps(problem, user)
  const open = hasServer ? openStep : openPhoneStep
  return kinds.map((kind) => ({
    text: texts[kind]!,
    inMenu: !mainSteps.includes(kind),
    run: () => open(kind, problem, seen),
  }))
}
