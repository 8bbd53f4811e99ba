import { ENUMS } from '@/config/enums'
import { offlineProblemSteps, PROBLEM_STEP, type ProblemStepKind } from '@/services/checkProblems'

/** Steps that are sent at once. They include closing a problem, which can't wait on the phone for a network. */
export const onlineProblemSteps: readonly ProblemStepKind[] = [...offlineProblemSteps, PROBLEM_STEP.CLOSE]

/**
 * The texts for the form of a step. The title is undefined if `steps` lacks the step. `missing` is shown if a reply has
 * no photos.
 */
export function problemStepFormTexts(type: string, steps: readonly ProblemStepKind[], missing: string) {
  const kind = steps.find((each) => String(each) === type)
  const isReply = kind === PROBLEM_STEP.REPLY
  return {
    title: kind && ENUMS.CHECK_PROBLEM_RECORD_STATUS[kind]?.text,
    noPhoto: isReply && missing,
    photoHelp: isReply && '必须上传问题照片对应同部位、同角度整改后的照片',
  }
}
