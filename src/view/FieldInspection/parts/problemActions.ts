import { signedInUser } from '@/app/permissions'
import type { Action } from '@/components/detail'
import { NativeUtil } from '@/native'
import { allowedPhoneSteps, allowedSteps, type ShownProblem, STEP, type StepKind } from '@/services/checkProblems'

/** By this event the pages of the steps tell the record that they are done. */
export const REFRESH_DATE_KEY = '_f_c_r_d_k_'
const RECTIFICATION_INFO_SESSION_KEY = '_f_c_r_i_s_k_'
const ASSIGN_PROBLEM_SESSION_KEY = '_f_c_a_p_s_k_'

const texts: Partial<Record<StepKind, string>> = {
  [STEP.REPLY]: '完成整改',
  [STEP.ASSIGN]: '问题指派',
  [STEP.AGREE]: '同意销项',
  [STEP.DISAGREE]: '不同意销项',
  [STEP.COMMUNICATE]: '问题沟通',
  [STEP.TRANSFER]: '问题转派',
  [STEP.VOID]: '问题作废',
  [STEP.CLOSE]: '关闭问题',
  [STEP.CHANGE_DEADLINE]: '调整整改期限',
}

/** What moves the problem on; each belongs to another status. */
const mainSteps: StepKind[] = [STEP.REPLY, STEP.ASSIGN, STEP.AGREE]

function openStep(kind: StepKind, problem: ShownProblem, seen: string) {
  const { CheckProblemID: id, ProID: pid, ProOrgID: oid, ContractorsID, ContractorsName, RectificationDate } = problem
  const answer = { call: REFRESH_DATE_KEY, parent: 'checkProblemDetail', seen }
  const query = { id, pid, session: RECTIFICATION_INFO_SESSION_KEY, ...answer }
  switch (kind) {
    case STEP.ASSIGN:
      NativeUtil.session(ASSIGN_PROBLEM_SESSION_KEY, [id])
      return NativeUtil.openPage('assignProblem', { session: ASSIGN_PROBLEM_SESSION_KEY, pid, oid, ...answer })
    case STEP.TRANSFER:
      NativeUtil.session(RECTIFICATION_INFO_SESSION_KEY, { CheckProblemID: id, ContractorsID, ContractorsName })
      return NativeUtil.openPage('transferProblem', query)
    case STEP.CHANGE_DEADLINE:
      return NativeUtil.openPage('changeRectificationDate', { ...query, date: RectificationDate })
    default:
      return NativeUtil.openPage('problemChildCommit', { ...query, type: kind })
  }
}

const openPhoneStep = (ProblemTrackingType: StepKind, { CheckProblemID }: ShownProblem, seen: string) =>
  NativeUtil.openPage('problemCommunicate', { CheckProblemID, ProblemTrackingType, seen })

/** What the user may do to the problem now; without the server, what can wait on the phone. `seen`: see `seenOf`. */
export function problemActions(
  problem: ShownProblem,
  seen: string,
  hasServer: boolean,
  liableId?: string | null,
): Action[] {
  const user = signedInUser()
  if (!user) return []
  const kinds = hasServer ? allowedSteps(problem, user, liableId) : allowedPhoneSteps(problem, user)
  const open = hasServer ? openStep : openPhoneStep
  return kinds.map((kind) => ({
    text: texts[kind]!,
    inMenu: !mainSteps.includes(kind),
    run: () => open(kind, problem, seen),
  }))
}
