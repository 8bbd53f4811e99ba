import { action, refuse } from '../../action'
import { type ChangesWish, newsOf } from '../../company/changes'
import { type InspectionBatch, inspectionBatches } from '../../work/inspectionBatches'

const batchAnswer = ({ images, details, ...InspectionBatchModel }: InspectionBatch) => ({
  InspectionBatchModel, InspectionBatchImgList: images,
  InspectionBatchDetailList: details.map(InspectionBatchDetailModel => ({ InspectionBatchDetailModel })),
})

export const SynchronizeInspectionBatchList = action<ChangesWish>(call =>
  newsOf(call, inspectionBatches, 'ProID').map(batchAnswer))

export const GetSingle = action<string>(({ content, store }) =>
  batchAnswer(store.table(inspectionBatches).get(content) ?? refuse('该批次已被删除')))
