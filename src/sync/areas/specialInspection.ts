import type { SyncArea } from '../area'
import { downloadChanges } from '../download'
import { storeChanges } from '../store'

interface SyncedBatch {
  InspectionBatchModel: { InspectionBatchID: string; IsClosed?: boolean; IsDeleted?: boolean }
  InspectionBatchImgList?: { FileUrl: string }[] | null
  InspectionBatchDetailList?: { InspectionBatchDetailModel: object }[] | null
}

async function storeBatches(items: SyncedBatch[]) {
  const open = items.filter(({ InspectionBatchModel: batch }) => !batch.IsClosed && !batch.IsDeleted)
  const details = open.flatMap(({ InspectionBatchDetailList }) => InspectionBatchDetailList ?? [])
  await storeChanges('t_inspection_record', 'InspectionBatchDetailID')(
    details.map(({ InspectionBatchDetailModel }) => InspectionBatchDetailModel))
  await storeChanges('t_inspection_batch', 'InspectionBatchID', { dropClosed: true })(
    items.map(({ InspectionBatchModel, InspectionBatchImgList }) =>
      ({ ...InspectionBatchModel, pics: (InspectionBatchImgList ?? []).map(({ FileUrl }) => FileUrl) })))
}

export default {
  steps: [{
    section: 'batch', order: 33, name: '同步巡检批次', quick: true,
    run: ({ report }) => downloadChanges({
      action: 'GetInspectionBatch', group: 'inspection_batch', owners: ['InspectionBatchID'],
      ownersField: 'ProjectGuidList', store: storeBatches,
    }, report),
  }],
} satisfies SyncArea
