import type { LastEditFields } from '../edits'

/** A special inspection of a project. Ids and names of several people are joined with commas, in the same order. */
export interface InspectionBatchModel extends LastEditFields {
  InspectionBatchID: string
  InspectionBatchName: string
  ProID: string
  ProName?: string
  InspectionTemplateID: string
  InspectionTemplateName?: string
  ScoringType?: number | ''
  /** Whether the inspectors score the check items. */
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
  /** The contract section of the project that is inspected. */
  ContractRangeID?: string | null
  ContractRangeName?: string | null
  /** Planned day of the inspection. The form sends "yyyy/MM/dd 00:00:00". */
  PlanDate?: string
  Note?: string
  CreateTime: string
  /** 0 or absent: not a safety inspection. */
  IsSafetyInspection?: number
  IsDeleted?: boolean
  IsClosed?: boolean
  /** 1 or absent: under way. 2: finished. */
  Status?: number
  /** In units of 10,000 m². */
  ConstructionArea?: number | string | null
  /** Points added to the composite score, or taken from it. */
  FractionalFloating?: number | string | null
  SituationDescription?: string | null
  /** The composite score of a finished batch, without `FractionalFloating`. */
  TotalScore?: number | null
}

/** A batch as the phone stores it. */
export interface StoredInspectionBatch extends InspectionBatchModel {
  /** The addresses of the batch's photos. */
  pics: string[]
}

/** The fields that the form of a batch sends. The id is empty for a new batch. */
export type InspectionBatchFields = Omit<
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

/** A part of a template, which gets a score of its own. */
export interface InspectionTemplateClass {
  InspectionTemplateChildID: string
  InspectionTemplateID: string
  InspectionTemplateChildName: string
  /** Position of the class in its template. */
  Number: number
  /** 1 to 6: how the items are scored and the class's score is calculated. */
  ScoringType: number
  /** Weight of the class in the composite score, in percent. */
  Weights: number
  /** True if every item must be scored before the class can be submitted. */
  IsMustCheck: boolean
}

export interface InspectionItem {
  InspectionCheckItemID: string
  InspectionTemplateChildID: string
  ParentID: string
  /** Id of the top item above this one. */
  TopID: string
  Level: number
  CheckItemName: string
  /** The most points that the item can get. */
  Score: number
  /** Weight of a top item in the score of its class, if the class's scoring type uses weights. */
  Weights: number
  /** 1: the inspector types the points. 2: he chooses one of the options. With other values he can't enter points. */
  DeductionType: number
  /** A list of options as JSON text. */
  DeductionOptionJson: string
  CreateTime: string
}

export interface DeductionOption {
  key: string
  value: number
  /** The option as the inspector sees it, with its points. */
  text: string
}

/** Whether a class of a batch is submitted, and its score. */
export interface InspectionClassState {
  InspectionBatchChildID?: string
  InspectionBatchID?: string
  InspectionTemplateChildID?: string
  /** 1: open for scoring. 2: submitted. */
  Status: number
  /** A text when the score was rounded. */
  TotalScore: number | string | null
  /** Weight of the class in the composite score, in percent. */
  Weights: number | null
}

export interface ItemResult extends LastEditFields {
  InspectionBatchDetailID: string
  InspectionCheckItemID: string
  /** Whether the item has passed; null when it wasn't judged. */
  IsQualified: boolean | null
  /** The deducted points; with scoring type 6 the awarded ones. */
  Deduction: number | null
}

export interface MeasureResult extends LastEditFields {
  InspectionBatchDetailID: string
  InspectionCheckItemID: string
  /** Number of measured points. */
  Total: number
  /** Number of points out of tolerance. */
  Burst: number
  Score: number
  /** True if the values of the single points were entered at a computer. */
  IsRecord: boolean
}

export interface NumberedFile {
  FileUrl: string
  /** Position of the file, from 0. */
  Number: number
}

export interface InspectionMeasurePhoto extends NumberedFile {
  /** The `InspectionBatchDetailID` of the measurement to which the photo belongs. */
  BusinessID: string
}

/** The server's response about a batch: the results of one class, or only the states of all classes. */
export interface ClassResults {
  InspectionBatchChildList: InspectionClassState[] | null
  InspectionBatchDetailList: ItemResult[] | null
  InspectionBatchMeasureDetailList: MeasureResult[] | null
  InspectionBatchMeasureImgList: InspectionMeasurePhoto[] | null
}

interface Registration {
  /** Id of the item's earlier result; null when the phone knows none. */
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
  /** Null when the item wasn't judged. */
  IsQualified: boolean | null
}

export interface MeasureRegistration {
  InspectionBatchMeasureDetailModel: Registration & {
    Total: number
    Burst: number
    Score: number | string
    /** The most points that the item can get. */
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

/** What an inspector enters for the batch as a whole, with photos. */
export interface InspectionBatchOverview {
  InspectionBatchModel: Pick<
    InspectionBatchModel,
    'InspectionTemplateID' | 'ConstructionArea' | 'FractionalFloating' | 'SituationDescription'
  > & { InspectionBatchID: string | null }
  InspectionBatchImgList: NumberedFile[]
}

/** A batch with its photos and results, as a synchronisation downloads it. */
export interface SyncedInspectionBatch {
  InspectionBatchModel: InspectionBatchModel
  InspectionBatchImgList?: { FileUrl: string }[] | null
  InspectionBatchDetailList?: BatchDetailEntry[] | null
}

export interface BatchDetailEntry {
  InspectionBatchDetailModel: { InspectionBatchDetailID: string }
}
