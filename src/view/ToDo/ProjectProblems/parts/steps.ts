import { ENUMS, type StatusTable } from '@/config/enums'
import {
  type ActingUser,
  type ProblemRoleFields,
  PROBLEM_STATUS,
  PROBLEM_STEP,
  type ProblemStepKind,
} from '@/services/checkProblems'

const { OPEN, RECTIFIED } = PROBLEM_STATUS

interface Step {
  /** The title of the step's page, and the text of the button that opens it. */
  title: string
  isMain?: true
}

/** The steps that the page of a followed problem offers. */
export const followUpSteps: Partial<Record<ProblemStepKind, Step>> = {
  [PROBLEM_STEP.REPLY]: { title: '整改回复', isMain: true },
  [PROBLEM_STEP.COMMUNICATE]: { title: '问题沟通' },
  [PROBLEM_STEP.CLOSE]: { title: '关闭问题' },
  [PROBLEM_STEP.VOID]: { title: '作废问题' },
  [PROBLEM_STEP.AGREE]: { title: '同意销项', isMain: true },
  [PROBLEM_STEP.DISAGREE]: { title: '不同意销项' },
}

/**
 * The kinds of steps that are named in the history, besides the creation of the problem. All other steps appear there
 * without a name.
 */
const named: readonly ProblemStepKind[] = [
  PROBLEM_STEP.COMMUNICATE,
  PROBLEM_STEP.REPLY,
  PROBLEM_STEP.AGREE,
  PROBLEM_STEP.DISAGREE,
  PROBLEM_STEP.VOID,
]
const { CHECK_PROBLEM_RECORD_STATUS: kinds } = ENUMS

export const problemHistoryStepLabels: StatusTable = {
  [PROBLEM_STEP.REGISTER]: { ...kinds[PROBLEM_STEP.REGISTER]!, text: '#创建记录' },
  ...Object.fromEntries(named.map((kind) => [kind, { ...kinds[kind]!, text: `#${kinds[kind]!.text}` }])),
}

/** The steps that the user may take now, in the order of their buttons. */
export function offeredProblemSteps(problem: ProblemRoleFields, { ID, OrgModel }: ActingUser): ProblemStepKind[] {
  switch (problem.Status) {
    case OPEN:
      return [
        ...(problem.RectificationID === ID || problem.RectificationOrgID === OrgModel.id ? [PROBLEM_STEP.REPLY] : []),
        PROBLEM_STEP.COMMUNICATE,
        ...(problem.CreaterID === ID ? [PROBLEM_STEP.CLOSE, PROBLEM_STEP.VOID] : []),
      ]
    case RECTIFIED:
      return [
        PROBLEM_STEP.COMMUNICATE,
        ...(problem.RetestID === ID || problem.RetestOrgID === OrgModel.id
          ? [PROBLEM_STEP.AGREE, PROBLEM_STEP.DISAGREE]
          : []),
      ]
    default:
      return []
  }
}
