export * from './actions'
export { eventOfProblemStep } from './happenings'
export { CheckBatchService } from './batches'
export { ContractorService, OTHER_FIRM_TEXT } from './contractors'
export {
  fullProblemDescription,
  problemDeadline,
  withProblemRowTexts,
  type ListedProblem,
  type PlaceNode,
  type ProblemFilter,
  ProblemListService,
  problemTabs,
} from './lists'
export { type Position, readProjectPlaceTree } from './positions'
export { readPlanMarks, problemPlaceText, problemPlaceInLines } from './places'
export { CheckProblemService } from './problems'
export { CheckProblemQueries, type FollowUpFilter } from './queries'
export {
  type ProblemAssignment,
  type ProblemRecord,
  ProblemRecordService,
  type ShownProblem,
  type ShownProblemStep,
  type ProblemTransfer,
} from './record'
export type * from './records'
export { isUrgentProblemLevel, type ProblemSettings, readProblemSettings } from './settings'
export { problemFollowUpStates, UNKNOWN_STATE } from './states'
export { type LocalProblemStep, ProblemTrackingService } from './tracking'
export { type FollowedProblem, timeLeftToRectify, toFollowedProblemPage, ProblemTodoService } from './todos'
export { InspectionBatchProblemService } from './batchProblems'
export { FailedProblemSteps } from './keptSteps'
