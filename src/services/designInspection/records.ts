import type { PhotoRecord } from '@/native/photos/records'

/** An inspection of a project's design, as phones keep it. Ids and names of several people are joined with commas. */
export interface DesignBatch {
  DesignInspectionBatchID: string
  DesignInspectionTemplateID: string
  InspectionBatchName: string
  RegionOrgID: string
  RegionOrgName: string
  ParentProjectID: string
  ParentProName: string
  ParentProjectOrgID: string
  PrincipalID: string
  PrincipalName: string
  PrincipalOrgID: string
  /** 1: by the group. 2: by the region. */
  CheckType: number
  CcAccountStr: string
  CcAccountNameStr: string
  /** "yyyy/MM/dd hh:mm:ss" */
  PlanDate: string
  CreateTime: string
  IsDeleted?: boolean
  IsClosed?: boolean
}

export interface DesignPosition {
  PositionID: string
  DesignInspectionBatchID: string
  PositionName: string
  CreateTime: string
  IsDeleted?: boolean
  IsClosed?: boolean
}

export interface DesignCheckItem {
  DesignInspectionCheckItemID: string
  DesignInspectionTemplateID: string
  /** Zeros for a top item. */
  ParentID: string
  CheckItemName: string
  /** What to look for. */
  Description: string
  CreateTime: string
  IsDeleted?: boolean
  IsClosed?: boolean
}

/** Somebody of a department that takes part in a batch. */
export interface DepartmentAccount {
  DepartmentAccountID: string
  DesignInspectionBatchID: string
  AccountID: string
  AccountName: string
  OrgID: string
  /** The department; a number as text, by which they stand in order. */
  BusinessID: string
  BusinessName: string
  HeadImg: string
  IsDeleted?: boolean
}

/** What people fill in. Dates are "yyyy-MM-dd" in a form; the server answers them with a time. */
export interface DesignProblemContent {
  DesignInspectionBatchID: string | null
  DesignInspectionTemplateID: string | null
  ParentProjectID: string
  ParentProName: string
  ParentProjectOrgID: string
  Position: string | null
  PositionID: string | null
  /** The chosen item behind all that stand above it, the top first; joined with commas. */
  DesignInspectionCheckItemID: string | null
  DesignInspectionCheckItemName: string | null
  /** 1: must be mended. 2: left by agreement. 3: left for this time. */
  RectificationType: number | null
  RectificationDate: string | null
  ProblemDescription: string
  Solution: string
  IsDesignChange: number
  DrawingTime: string | null
  ProblemLevelID: string | null
  ProblemLevelName: string | null
  PrincipalID: string | null
  PrincipalName: string | null
  PrincipalOrgID: string | null
  RetestID: string | null
  RetestName: string | null
  RetestOrgID: string | null
  CcAccountStr: string | null
  CcAccountNameStr: string | null
}

/** A problem as a form sends it. */
export interface DesignProblemDraft extends DesignProblemContent {
  ImgUrl: string
  Status: number
  CreateTime: string
}

/** A problem as the server answers it. */
export interface DesignProblemModel extends DesignProblemDraft {
  DesignInspectionCheckProblemID: string
  CreaterID: string
  CreaterName: string
  IsDeleted?: boolean
}

export interface DesignImage {
  FileUrl: string
  FileName?: string
  FileType?: string
  /** Of pictures that the server has. */
  DesignInspectionCheckProblemImgID?: string
  DesignInspectionProblemTrackingID?: string
}

/** Takes a picture out of its problem. */
export interface RemovedImage {
  DesignInspectionCheckProblemImgID: string
  IsDeleted: 1
}

export interface DesignTrackingModel {
  DesignInspectionProblemTrackingID: string
  DesignInspectionCheckProblemID: string
  ProblemTrackingType: number
  Content?: string | null
  CreaterID?: string
  CreaterName: string
  OrgName?: string | null
  CreateTime: string
}

export interface DesignTrackingAnswer {
  ProblemTracking: DesignTrackingModel
  ProblemImagesList: DesignImage[] | null
}

/** A problem with all that happened to it. */
export interface DesignProblemAnswer {
  InspectionBatchName: string
  CheckProblemModel: DesignProblemModel
  BaseInfoModel: DesignTrackingAnswer[] | null
}

/** A problem with its photos: those of the phone until they have been sent, then their addresses. */
export interface DesignProblemBody<Photo = PhotoRecord | DesignImage | RemovedImage> {
  CheckProblemModel: DesignProblemDraft
  BaseInfoModel: { ProblemImagesList: Photo[] }
}

export interface DesignTrackingEntry<Photo = string> {
  ProblemTracking: Pick<DesignTrackingModel, 'DesignInspectionCheckProblemID' | 'ProblemTrackingType'> & {
    Content: string
  }
  ProblemImagesList: Photo[]
}

/** Who has to settle a problem from now on. */
export interface DesignTransfer {
  DesignInspectionCheckProblemID: string
  PrincipalID: string
  PrincipalName: string
  PrincipalOrgID: string
}
