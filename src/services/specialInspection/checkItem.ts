import { CheckProblemQueries, ProblemListService } from '@/services/checkProblems'
import { InspectionBatchRegistrationMeasureScore, InspectionBatchRegistrationScore } from './scoring'

/** What the page of a single check item asks of others. */
export const CheckItemService = {
  CheckProblemGetAppAuthPage: ProblemListService.CheckProblemGetAppAuthPage,
  InspectionBatchRegistrationScore,
  InspectionBatchRegistrationMeasureScore,
  getOnLineData: CheckProblemQueries.GetPCCheckProblemPageList,
}
