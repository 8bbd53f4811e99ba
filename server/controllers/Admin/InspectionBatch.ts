import type {
  InspectionBatchFields,
  InspectionBatchOverview,
  ItemRegistration,
  MeasureRegistration,
} from '../../../src/services/specialInspection/records'
import { groupBy } from '../../../src/utils/lists'
import { action, createPagedResult, throwRefusal } from '../../action'
import { type ChangesRequest, changedRowsForUser } from '../../company/changes'
import { findBatchesByFilter, type BatchFilter, listBatchesOfAsker } from '../../work/specialInspectionLists'
import {
  inspectionBatchDetails,
  readClassResults,
  closeInspectionBatch,
  createInspectionBatch,
  finishInspectionBatch,
  type InspectionBatch,
  inspectionBatches,
  createInspectionBatchModel,
  registerInspectionMeasurement,
  registerInspectionItemResult,
  reopenInspectionBatch,
  revokeInspectionClass,
  saveBatchOverview,
  submitInspectionClass,
  updateInspectionBatch,
} from '../../work/specialInspection'

export const right = { Create: '800108' }

const answerOf = (batch: InspectionBatch) => ({
  InspectionBatchModel: createInspectionBatchModel(batch),
  InspectionBatchImgList: batch.images,
})

export const SynchronizeInspectionBatchList = action<ChangesRequest>((call) => {
  const details = groupBy(call.store.table(inspectionBatchDetails).all(), ({ InspectionBatchID }) => InspectionBatchID)
  return changedRowsForUser(call, inspectionBatches, 'ProID').map((batch) => ({
    ...answerOf(batch),
    InspectionBatchDetailList: (details.get(batch.InspectionBatchID) ?? []).map((InspectionBatchDetailModel) => ({
      InspectionBatchDetailModel,
    })),
  }))
})

export const GetSingle = action<string>(({ content, store }) =>
  answerOf(store.table(inspectionBatches).get(content) ?? throwRefusal('该批次已被删除')),
)

export const Create = action<InspectionBatchFields>((call) => createInspectionBatch(call, call.content))
export const Update = action<InspectionBatchFields>((call) => updateInspectionBatch(call, call.content))
export const Close = action<string>((call) => closeInspectionBatch(call, call.content))

interface OfBatch {
  InspectionBatchID: string
  InspectionTemplateChildID?: string
}

export const GetInspectionBatchChildInfo = action<OfBatch>((call) => readClassResults(call, call.content))
export const RegistrationScore = action<ItemRegistration>((call) => registerInspectionItemResult(call, call.content))
export const RegistrationMeasureScore = action<MeasureRegistration>((call) =>
  registerInspectionMeasurement(call, call.content),
)
export const Complete = action<OfBatch>((call) => submitInspectionClass(call, call.content))
export const Cancel = action<Parameters<typeof revokeInspectionClass>[1]>((call) =>
  revokeInspectionClass(call, call.content),
)

export const SupplementaryUpdate = action<InspectionBatchOverview>((call) => ({
  InspectionBatchModel: saveBatchOverview(call, call.content),
}))
export const InspectionBatchComplete = action<InspectionBatchOverview>((call) => ({
  InspectionBatchModel: finishInspectionBatch(call, call.content),
}))
export const InspectionBatchCancel = action<OfBatch>((call) =>
  reopenInspectionBatch(call, call.content.InspectionBatchID),
)

export const GetMyInspectionBatchList = action<BatchFilter>((call) =>
  listBatchesOfAsker(call).map(createInspectionBatchModel),
)

const page = action<BatchFilter>((call) => {
  const { Items, ...place } = createPagedResult(findBatchesByFilter(call), call.page)
  return { ...place, Items: Items.map(createInspectionBatchModel) }
})
/** Phones call the second name if the user has chosen a region. */
export { page as GetPage, page as GetPageWithRegion }
