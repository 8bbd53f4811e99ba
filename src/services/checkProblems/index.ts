export * from './actions'
export { CheckBatchService } from './batches'
export { ContractorService } from './contractors'
export {
  deadlineOf, listed, type ListedProblem, NO_UNIT, type PlaceNode, type ProblemFilter, ProblemListService, timeOf,
} from './lists'
export { type Position, projectPositions } from './positions'
export { marksOf, placeText, positionText } from './places'
export { CheckProblemService } from './problems'
export { CheckProblemQueries, type QueriedFilter } from './queries'
export {
  type Assignment, type ProblemRecord, ProblemRecordService, type ShownProblem, type ShownStep, type Transfer,
} from './record'
export type * from './records'
export { isUrgent, type ProblemSettings, problemSettings } from './settings'
export { type LocalStep, ProblemTrackingService, type UnsentStep } from './tracking'
export { checkStatus, type FollowedProblem, followedPage, ProblemTodoService } from './todos'
export { BatchProblemService } from './batchProblems'
export { KeptSteps } from './keptSteps'
