import { ENUMS } from '@/config/enums'
import { phoneSteps, STEP, type StepKind } from '@/services/checkProblems'

/** Closing needs a network. */
export const onlineSteps: readonly StepKind[] = [...phoneSteps, STEP.CLOSE]

/** What the form of a step says; one that isn't among `steps` has no title. `missing` is said to a reply without photos. */
export function stepTexts(type: string, steps: readonly StepKind[], missing: string) {
  const kind = steps.find((each) => String(each) === type)
  const isReply = kind === STEP.REPLY
  return {
    title: kind && ENUMS.CHECK_PROBLEM_RECORD_STATUS[kind]?.text,
    noPhoto: isReply && missing,
    photoHelp: isReply && '必须上传问题照片对应同部位、同角度整改后的照片',
  }
}
