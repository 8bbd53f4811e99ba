export { useFoundChoices } from './foundChoices'
export { default as FoundFields } from './FoundFields.vue'
export { emptyFound, foundChecks, foundProblemOf, type FoundValues } from './foundProblem'
export { type Description, keepChoices, keepDescription, latestChoices, ownDescriptions } from './latestChoices'
export { default as ProblemFrame } from './ProblemFrame.vue'
export { type ProblemKind, useProblemForm } from './problemForm'
export { dailyManners, useProblemChoices } from './problemChoices'
export {
  day, draftChecks, emptyValues, freshValues, newValues, photosIn, problemChecks, problemOf, type ProblemValues, projectValues, timeLeft, valuesOfDraft,
} from './problemValues'
