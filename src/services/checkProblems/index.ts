export * from './actions'
export { happeningOf } from './happenings'
export { CheckBatchService } from './batches'
export { ContractorService, OTHER_UNIT } from './contractors'
export {
  deadlineOf,
  listed,
  type ListedProblem,
  type PlaceNode,
  type ProblemFilter,
  ProblemListService,
  problemTabs,
} from './lists'
export { type Position, projectPositions } from './positions'
export { marksOf, placeText, positionText } from './places'
export { CheckProblemService } from './problems'
export { CheckProblemQueries, type QueriedFilter } from './queries'
export {
  type Assignment,
  type ProblemRecord,
  ProblemRecordService,
  type ShownProblem,
  type ShownStep,
  type Transfer,
} from './record'
export type * from './records'
export { isUrgent, type ProblemSettings, problemSettings } from './settings'
export { followedStates, NO_STATE } from './states'
export { type LocalStep, ProblemTrackingService } from './tracking'
export { type FollowedProblem, followedPage, ProblemTodoService } from './todos'
export { BatchProblemService } from './batchProblems'
export { KeptSteps } from './keptSteps'
