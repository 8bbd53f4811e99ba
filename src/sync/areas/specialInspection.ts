import { DBUtils } from '@/db'
import type { Report, SyncArea } from '../area'
import { downloadChanges, type OfProjects } from '../download'
import { storeChanges } from '../store'

interface SyncedBatch {
  InspectionBatchModel: { InspectionBatchID: string; IsClosed?: boolean; IsDeleted?: boolean }
  InspectionBatchImgList?: { FileUrl: string }[] | null
  InspectionBatchDetailList?: { InspectionBatchDetailModel: object }[] | null
}

async function storeBatches(items: SyncedBatch[]): Promise<never[]> {
  const open = items.filter(({ InspectionBatchModel: batch }) => !batch.IsClosed && !batch.IsDeleted)
  const details = open.flatMap(({ InspectionBatchDetailList }) => InspectionBatchDetailList ?? [])
  await DBUtils.tableHandle(details.map(({ InspectionBatchDetailModel }) => InspectionBatchDetailModel),
    't_inspection_record', 'InspectionBatchDetailID')
  await storeChanges('t_inspection_batch', 'InspectionBatchID', { dropClosed: true })(
    items.map(({ InspectionBatchModel, InspectionBatchImgList }) =>
      ({ ...InspectionBatchModel, pics: (InspectionBatchImgList ?? []).map(({ FileUrl }) => FileUrl) })))
  return []
}

/** One invented id in the list stands for all batches. */
export const GetInspectionBatch = ({ ProjectGuidList }: OfProjects, progress?: Report) =>
  downloadChanges({
    content: { ProjectGuidList }, action: 'GetInspectionBatch', group: 'inspection_batch', store: storeBatches,
  }, progress)

export default {
  steps: [{
    section: 'batch', order: 33, name: '同步巡检批次', quick: true, quickUnits: 1,
    run: ({ report }) => GetInspectionBatch({ ProjectGuidList: ['InspectionBatchID'] }, report),
  }],
} satisfies SyncArea
