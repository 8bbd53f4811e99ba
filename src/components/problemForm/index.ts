export { useFoundProblemChoosers } from './foundChoices'
export { default as FoundFields } from './FoundFields.vue'
export {
  emptyFoundProblemValues,
  foundProblemChecks,
  foundProblemRecord,
  type FoundProblemValues,
} from './foundProblem'
export { rememberProblemChoices, typedProblemDescriptions } from './latestChoices'
export { default as ProblemFrame } from './ProblemFrame.vue'
export { type ProblemFormKind, useProblemForm } from './problemForm'
export { dailyProblemChooserOptions } from './problemChoices'
export {
  dayFromToday,
  emptyProblemValues,
  newProblemValues,
  newValuesLikeLastProblem,
  photosFromSession,
  problemChecks,
  problemRecordOf,
  currentProjectValues,
  deadlineWithTimeLeft,
  problemValuesOfDraft,
} from './problemValues'
