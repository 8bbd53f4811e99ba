import { NativeUtil } from '@/native'
import type { InspectionBatchModel } from '@/services/specialInspection'
import type { ListedBatch } from '.'

/** Converts special inspections to rows of `RegionBatches`. */
export const toListedBatches = (
  batches: readonly InspectionBatchModel[],
  typeOf: (type: number) => string,
): ListedBatch[] =>
  batches.map(({ InspectionBatchID, InspectionBatchName, ProName = '', PlanDate, CheckType }) => ({
    id: InspectionBatchID,
    name: InspectionBatchName,
    project: ProName,
    date: PlanDate,
    type: typeOf(CheckType),
  }))

export const openSpecialBatch = ({ id: InspectionBatchID, name: InspectionBatchName }: ListedBatch) =>
  NativeUtil.openPage('specialCheckProblemList', { InspectionBatchID, InspectionBatchName })
