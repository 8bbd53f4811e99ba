/** Exports operations of other areas again, under the names that they have in the base data. */
import { CheckBatchService, CheckProblemService, ProblemTrackingService } from '@/services/checkProblems'
import { MeasureService } from '@/services/measuredQuantity'
import type { ReportProgress } from '@/sync/area'
import { asyncUploadData } from '@/sync/areas/imageProgress'

export { GetInspectionBatch as synchronizationGetInspectionBatch } from '@/services/specialInspection'
export {
  BatchCreateProblem,
  BatchProblem,
  delectSyncCheckProblemInfoList,
  DesignInspectionBatchList,
  DesignInspectionCheckItemList,
  SyncCheckProblemInfoList,
} from '@/sync/areas/designInspection'
export {
  HomeCheckProblemMyCompleteProblems,
  SynchronizeAuthHomeCheckProblemList,
  uploadCustomerProblemsTracking,
} from '@/services/houseProblems'
export { GetReportPointList as GetReportPoint } from '@/sync/areas/imageProgress'
export {
  AllSynchronizeBuildingList as SynchronizeUploadBuildingList,
  SynchronizeProcessAcceptanceList as GetProcessAcceptanceList,
  SynchronizeProcessAcceptanceSiteList as GetProcessAcceptanceSiteList,
} from '@/sync/areas/processAcceptance'

export const synchronizationUploadCheckProblem = CheckProblemService.UploadCheckProblem
export const synchronizationUploadProblemTracking = ProblemTrackingService.uploadProblemTracking
export const synchronizationGetCheckBatch = CheckBatchService.GetAtuhCheckBatchList
export const synchronizationGetAuthCheckProblemList = CheckProblemService.SynchronizeAuthCheckProblemList
export const SynchronizeMyCompleteCheckProblemListDelete = CheckProblemService.SynchronizeMyCompleteCheckProblemList
export const { AllSynchronizeSaveMeasure, SynchronizeMeasureList } = MeasureService

/**
 * Uploads the waiting progress reports. The progress callback can be the first or the second argument: callers may pass
 * a request content before it, which is ignored.
 */
export const uploadImageProgress = (...given: unknown[]) =>
  asyncUploadData(given.find((each): each is ReportProgress => typeof each === 'function'))
