import { CheckProblemQueries, ProblemListService } from '@/services/checkProblems'
import { InspectionBatchRegistrationMeasureScore, InspectionBatchRegistrationScore } from './scoring'

/** Requests for the page of a single check item. */
export const CheckItemService = {
  CheckProblemGetAppAuthPage: ProblemListService.CheckProblemGetAppAuthPage,
  InspectionBatchRegistrationScore,
  InspectionBatchRegistrationMeasureScore,
  getOnLineData: CheckProblemQueries.GetPCCheckProblemPageList,
}
