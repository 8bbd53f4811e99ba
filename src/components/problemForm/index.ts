export { useFoundProblemChoosers } from './foundChoices'
export { default as FoundFields } from './FoundFields.vue'
export {
  emptyFoundProblemValues,
  foundProblemChecks,
  localProblemFromFoundProblemValues,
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
  localProblemFromValues,
  currentProjectFields,
  deadlineWithTimeLeft,
  problemValuesOfDraft,
} from './problemValues'
