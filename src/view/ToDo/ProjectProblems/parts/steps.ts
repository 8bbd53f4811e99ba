import { ENUMS, type StatusTable } from '@/config/enums'
import { type Actor, type JudgedProblem, PROBLEM_STATUS, STEP, type StepKind } from '@/services/checkProblems'

const { OPEN, RECTIFIED } = PROBLEM_STATUS

interface Step {
  /** Of the page on which it is taken, and of the button that leads there. */
  title: string
  isMain?: true
}

/** What can be said to a problem by those who follow it up. */
export const steps: Partial<Record<StepKind, Step>> = {
  [STEP.REPLY]: { title: '整改回复', isMain: true },
  [STEP.COMMUNICATE]: { title: '问题沟通' },
  [STEP.CLOSE]: { title: '关闭问题' },
  [STEP.VOID]: { title: '作废问题' },
  [STEP.AGREE]: { title: '同意销项', isMain: true },
  [STEP.DISAGREE]: { title: '不同意销项' },
}

/** How the history names what was said; other kinds stand there without a name. */
const named: readonly StepKind[] = [STEP.COMMUNICATE, STEP.REPLY, STEP.AGREE, STEP.DISAGREE, STEP.VOID]
const { CHECK_PROBLEM_RECORD_STATUS: kinds } = ENUMS

export const stepLabels: StatusTable = {
  [STEP.REGISTER]: { ...kinds[STEP.REGISTER]!, text: '#创建记录' },
  ...Object.fromEntries(named.map((kind) => [kind, { ...kinds[kind]!, text: `#${kinds[kind]!.text}` }])),
}

/** The steps that are the user's now, in the order of their buttons. */
export function offeredSteps(problem: JudgedProblem, { ID, OrgModel }: Actor): StepKind[] {
  switch (problem.Status) {
    case OPEN:
      return [
        ...(problem.RectificationID === ID || problem.RectificationOrgID === OrgModel.id ? [STEP.REPLY] : []),
        STEP.COMMUNICATE,
        ...(problem.CreaterID === ID ? [STEP.CLOSE, STEP.VOID] : []),
      ]
    case RECTIFIED:
      return [
        STEP.COMMUNICATE,
        ...(problem.RetestID === ID || problem.RetestOrgID === OrgModel.id ? [STEP.AGREE, STEP.DISAGREE] : []),
      ]
    default:
      return []
  }
}
