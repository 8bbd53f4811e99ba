import { NativeUtil } from '@/native'
import type { InspectionBatchModel } from '@/services/specialInspection'
import type { ListedInspectionBatch } from '.'

/** Converts special inspections to rows of `RegionBatches`. */
export const toListedInspectionBatches = (
  batches: readonly InspectionBatchModel[],
  typeOf: (type: number) => string,
): ListedInspectionBatch[] =>
  batches.map(({ InspectionBatchID, InspectionBatchName, ProName = '', PlanDate, CheckType }) => ({
    id: InspectionBatchID,
    name: InspectionBatchName,
    project: ProName,
    date: PlanDate,
    type: typeOf(CheckType),
  }))

export const openSpecialInspectionBatch = ({
  id: InspectionBatchID,
  name: InspectionBatchName,
}: ListedInspectionBatch) => NativeUtil.openPage('specialCheckProblemList', { InspectionBatchID, InspectionBatchName })
