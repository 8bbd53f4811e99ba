import { action } from '../../action'
import { type ChangesWish, newsOf } from '../../company/changes'
import { inspectionBatches } from '../../work/inspectionBatches'

export const SynchronizeInspectionBatchList = action<ChangesWish>(call =>
  newsOf(call, inspectionBatches, 'ProID').map(({ images, details, ...InspectionBatchModel }) => ({
    InspectionBatchModel, InspectionBatchImgList: images,
    InspectionBatchDetailList: details.map(InspectionBatchDetailModel => ({ InspectionBatchDetailModel })),
  })))
