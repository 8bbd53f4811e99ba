import type { PhotoRecord } from '@/native/photos/records'

/** An inspection of a project's design. Ids and names of several people are joined with commas. */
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
  /** 1: inspected by the group. 2: inspected by the region. */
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
  /** `NO_ID` for a top item. */
  ParentID: string
  CheckItemName: string
  /** What the inspector has to look for. */
  Description: string
  CreateTime: string
  IsDeleted?: boolean
  IsClosed?: boolean
}

/** A user from a department that takes part in a design inspection. */
export interface DepartmentAccount {
  DepartmentAccountID: string
  DesignInspectionBatchID: string
  AccountID: string
  AccountName: string
  OrgID: string
  /** Id of the department, a number as text. */
  BusinessID: string
  BusinessName: string
  HeadImg: string
  IsDeleted?: boolean
}

/** The fields that users fill in. Dates are "yyyy-MM-dd" in a form; the server sends them with a time. */
export interface DesignProblemContent {
  DesignInspectionBatchID: string | null
  DesignInspectionTemplateID: string | null
  ParentProjectID: string
  ParentProName: string
  ParentProjectOrgID: string
  Position: string | null
  PositionID: string | null
  /** Ids of the chosen item and of all items above it, the top one first, joined with commas. */
  DesignInspectionCheckItemID: string | null
  DesignInspectionCheckItemName: string | null
  /** 1: must be rectified. 2: not rectified by agreement. 3: not rectified this time. */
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

/** A problem as the server sends it. */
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
  /** Absent in a new picture, which the server doesn't know yet. */
  DesignInspectionCheckProblemImgID?: string
  DesignInspectionProblemTrackingID?: string
}

/** Tells the server to remove a picture from its problem. */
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

/** A problem with all its steps, as the server sends it. */
export interface DesignProblemAnswer {
  InspectionBatchName: string
  CheckProblemModel: DesignProblemModel
  BaseInfoModel: DesignTrackingAnswer[] | null
}

/** A problem with its photos: photos on the phone until they are uploaded, afterwards their addresses. */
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

/** Gives a problem to another principal. */
export interface DesignTransfer {
  DesignInspectionCheckProblemID: string
  PrincipalID: string
  PrincipalName: string
  PrincipalOrgID: string
}
