export { type Description, keepChoices, keepDescription, latestChoices, ownDescriptions } from './latestChoices'
export { useProblemForm } from './problemForm'
export { useProblemChoices } from './problemChoices'
export {
  day, draftChecks, emptyValues, photosIn, problemChecks, problemOf, type ProblemValues, projectValues, timeLeft, valuesOfDraft,
} from './problemValues'
