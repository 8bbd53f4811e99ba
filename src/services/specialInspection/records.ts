import type { Edited } from '../edits'

/** An inspection of one project by a template. Ids and names of several people are joined with commas, in the same order. */
export interface InspectionBatchModel extends Edited {
  InspectionBatchID: string
  InspectionBatchName: string
  ProID: string
  ProName?: string
  InspectionTemplateID: string
  InspectionTemplateName?: string
  ScoringType?: number | ''
  /** Its classes are scored; otherwise its items only collect problems. */
  IsOpenScore: boolean
  CheckType: number
  /** The inspectors. */
  PrincipalID: string
  PrincipalName: string
  /** The project manager. */
  PersonLiableID: string
  PersonLiableName: string
  SupervisorID?: string
  SupervisorName?: string
  CcAccountStr?: string
  CcAccountNameStr?: string
  /** A section of the project. */
  ContractRangeID?: string | null
  ContractRangeName?: string | null
  /** "yyyy/MM/dd hh:mm:ss" */
  PlanDate?: string
  Note?: string
  CreateTime: string
  /** 0: an ordinary batch. */
  IsSafetyInspection: number
  IsDeleted?: boolean
  IsClosed?: boolean
  /** 1: under way. 2: finished. */
  Status: number
  /** In units of 10,000 m². */
  ConstructionArea?: number | string | null
  /** Points added to the composite score, or taken from it. */
  FractionalFloating?: number | string | null
  SituationDescription?: string | null
  /** Of a finished batch, without `FractionalFloating`. */
  TotalScore?: number | null
}

/** A batch as the phone keeps it. */
export interface StoredBatch extends InspectionBatchModel {
  /** The addresses of its photos. */
  pics: string[]
}

/** What the form of a batch sends; the id is empty for a new one. */
export type BatchFields = Omit<
  InspectionBatchModel,
  | 'CreateTime'
  | 'IsSafetyInspection'
  | 'IsDeleted'
  | 'IsClosed'
  | 'Status'
  | 'ConstructionArea'
  | 'FractionalFloating'
  | 'SituationDescription'
  | 'TotalScore'
>

export interface InspectionTemplate {
  InspectionTemplateID: string
  TemplateName: string
  ScoringType: number
  IsOpenScore: boolean
}

/** A part of a template, which is scored as a whole. */
export interface TemplateClass {
  InspectionTemplateChildID: string
  InspectionTemplateID: string
  InspectionTemplateChildName: string
  /** Its place among the classes of the template. */
  Number: number
  /** 1 to 6. */
  ScoringType: number
  /** In percent. */
  Weights: number
  /** Every item must be scored before the class is submitted. */
  IsMustCheck: boolean
}

export interface InspectionItem {
  InspectionCheckItemID: string
  InspectionTemplateChildID: string
  ParentID: string
  /** The item at the top above it. */
  TopID: string
  Level: number
  CheckItemName: string
  /** The full points. */
  Score: number
  /** Of an item at the top. */
  Weights: number
  /** 1: the deduction is typed in. 2: it is one of the options. Otherwise there is no standard for it. */
  DeductionType: number
  /** A list of options as JSON text. */
  DeductionOptionJson: string
  CreateTime: string
}

export interface DeductionOption {
  key: string
  value: number
  /** As the inspector reads it. */
  text: string
}

/** How far a class of a batch is. */
export interface ClassState {
  InspectionBatchChildID?: string
  InspectionBatchID?: string
  InspectionTemplateChildID?: string
  /** 1: open for scoring. 2: submitted. */
  Status: number
  /** A text where it was rounded. */
  TotalScore: number | string | null
  /** In percent. */
  Weights: number | null
}

export interface ItemResult extends Edited {
  InspectionBatchDetailID: string
  InspectionCheckItemID: string
  /** The item passed. */
  IsQualified: boolean | null
  /** The points deducted; in the awarding type those awarded. */
  Deduction: number | null
}

export interface MeasureResult extends Edited {
  InspectionBatchDetailID: string
  InspectionCheckItemID: string
  /** Points measured. */
  Total: number
  /** Points out of tolerance. */
  Burst: number
  Score: number
  /** Its record, point by point, was entered at a computer. */
  IsRecord: boolean
}

export interface NumberedFile {
  FileUrl: string
  /** From 0. */
  Number: number
}

export interface MeasurePhoto extends NumberedFile {
  /** The `InspectionBatchDetailID` of its measurement. */
  BusinessID: string
}

/** What the server knows of one class of a batch, or of the states of all. */
export interface ClassResults {
  InspectionBatchChildList: ClassState[] | null
  InspectionBatchDetailList: ItemResult[] | null
  InspectionBatchMeasureDetailList: MeasureResult[] | null
  InspectionBatchMeasureImgList: MeasurePhoto[] | null
}

interface Registration {
  /** Null where the phone knows no earlier result of the item. */
  InspectionBatchDetailID: string | null
  InspectionBatchID: string
  InspectionTemplateID: string
  InspectionTemplateChildID: string
  InspectionCheckItemID: string
  InspectionCheckItemParentID: string
  InspectionCheckItemTopID: string
  InspectionCheckItemLevel: number
}

export interface ItemRegistration extends Registration {
  Deduction: number
  /** Null: not judged. */
  IsQualified: boolean | null
}

export interface MeasureRegistration {
  InspectionBatchMeasureDetailModel: Registration & {
    Total: number
    Burst: number
    Score: number | string
    /** The full points of the item. */
    CheckItemScore: number
  }
  InspectionBatchMeasureImgList: NumberedFile[]
}

export interface ClassSubmission {
  InspectionBatchID: string
  InspectionTemplateID: string
  InspectionTemplateChildID: string
  InspectionBatchName: string
  InspectionTemplateName?: string
  InspectionTemplateChildName: string
  Weights: number
  ScoringType: number
  ProjectID: string
  ProjectName?: string
}

/** What an inspector says of the batch as a whole. */
export interface BatchOverview {
  InspectionBatchModel: Pick<
    InspectionBatchModel,
    'InspectionTemplateID' | 'ConstructionArea' | 'FractionalFloating' | 'SituationDescription'
  > & { InspectionBatchID: string | null }
  InspectionBatchImgList: NumberedFile[]
}

/** A batch with what belongs to it, as a synchronisation brings it. */
export interface SyncedBatch {
  InspectionBatchModel: InspectionBatchModel
  InspectionBatchImgList?: { FileUrl: string }[] | null
  InspectionBatchDetailList?: BatchDetailEntry[] | null
}

export interface BatchDetailEntry {
  InspectionBatchDetailModel: { InspectionBatchDetailID: string }
}
