import type { ItemRegistration, MeasureRegistration, NumberedFile } from './records'
import type { CheckItemNode, ScoredMeasurement } from './scores'

/** The class of a batch in which an item is scored. */
export interface ScoredClass {
  InspectionBatchID: string
  InspectionTemplateID: string
  InspectionTemplateChildID: string
}

type Scored = Pick<CheckItemNode, 'obj' | 'InspectionBatchDetailID'>

const targetOf = (part: ScoredClass, { obj, InspectionBatchDetailID }: Scored) => ({
  InspectionBatchDetailID: InspectionBatchDetailID ?? null,
  InspectionBatchID: part.InspectionBatchID,
  InspectionTemplateID: part.InspectionTemplateID,
  InspectionTemplateChildID: part.InspectionTemplateChildID,
  InspectionCheckItemID: obj.InspectionCheckItemID,
})

const placeOf = ({ obj }: Scored) => ({
  InspectionCheckItemParentID: obj.ParentID,
  InspectionCheckItemTopID: obj.TopID,
  InspectionCheckItemLevel: obj.Level,
})

/** The result of an item as it is sent. With scoring type 6, `Deduction` holds the awarded points. */
export const createItemRegistration = (
  part: ScoredClass,
  item: Scored,
  IsQualified: boolean | null,
  Deduction: number,
): ItemRegistration => ({ ...targetOf(part, item), Deduction, IsQualified, ...placeOf(item) })

export const createMeasureRegistration = (
  part: ScoredClass,
  item: Scored,
  { count, burst, actualScore }: ScoredMeasurement,
  files: readonly string[],
): MeasureRegistration => ({
  InspectionBatchMeasureDetailModel: {
    ...targetOf(part, item),
    Total: count,
    Burst: burst ?? 0,
    Score: actualScore,
    CheckItemScore: item.obj.Score,
    ...placeOf(item),
  },
  InspectionBatchMeasureImgList: numberedFiles(files),
})

/** Numbers the files from 0, in the given order. */
export const numberedFiles = (files: readonly string[]): NumberedFile[] =>
  files.map((FileUrl, Number) => ({ FileUrl, Number }))
