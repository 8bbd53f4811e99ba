export { useFoundChoices } from './foundChoices'
export { default as FoundFields } from './FoundFields.vue'
export { emptyFound, foundChecks, foundProblemOf, type FoundValues } from './foundProblem'
export { keepChoices, ownDescriptions } from './latestChoices'
export { default as ProblemFrame } from './ProblemFrame.vue'
export { type ProblemKind, useProblemForm } from './problemForm'
export { dailyManners } from './problemChoices'
export {
  day,
  emptyValues,
  freshValues,
  newValues,
  photosIn,
  problemChecks,
  problemOf,
  projectValues,
  timeLeft,
  valuesOfDraft,
} from './problemValues'
