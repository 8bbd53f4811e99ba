import { CheckProblemQueries, ProblemListService } from '@/services/checkProblems'
import { InspectionBatchRegistrationMeasureScore, InspectionBatchRegistrationScore } from './scoring'

/** All requests that the page of a single check item sends. */
export const CheckItemService = {
  CheckProblemGetAppAuthPage: ProblemListService.CheckProblemGetAppAuthPage,
  InspectionBatchRegistrationScore,
  InspectionBatchRegistrationMeasureScore,
  getOnLineData: CheckProblemQueries.GetPCCheckProblemPageList,
}
