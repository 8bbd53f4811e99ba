import type { PhotoRecord } from '@/native/photos/records'

/** A place on a plan picture, in percent of its width and height. */
export interface PlanMark {
  left: number
  top: number
}

export interface ProblemPlace {
  BuildingID?: string
  BuildingName?: string
  BuildingUnitID?: string
  BuildingUnitName?: string
  FloorID?: string
  FloorName?: string
  RoomID?: string
  RoomName?: string
}

/**
 * Who rectifies a problem, who inspects it again (`Retest…`), and who gets a copy (`Cc…`). Ids and names of several
 * people are joined with commas, in the same order.
 */
export interface ProblemPeople {
  ContractorsID?: string
  ContractorsName?: string
  RectificationID?: string
  RectificationName?: string
  RectificationOrgID?: string
  RetestID?: string
  RetestName?: string
  RetestOrgID?: string
  CcAccountStr?: string
  CcAccountNameStr?: string
}

/** Fields that a problem has everywhere: in a form, as a draft and on the server. */
export interface ProblemContent extends ProblemPlace, ProblemPeople {
  ProID: string
  ProName?: string
  OrgID?: string
  /** 1: daily inspection. 2: special inspection. 5: side station. 7: large equipment. */
  ProblemType: number
  /** False: the problem was registered without a rectifier. */
  IsDirect?: boolean
  Status: number
  CheckBatchID?: string
  CheckBatchName?: string
  ProjectPicUrl?: string
  /** The marks on the plan, as JSON text. */
  ProjectPicTagJson?: string
  CheckItemID?: string
  CheckItemName?: string
  /** 1: quality. 2: safety. 3: found by measuring. */
  CheckProblemType?: number | null
  ProblemID?: string
  ProblemDescription?: string
  /** The text of the level, such as "重要". */
  ProblemLevel?: string
  RectificationRequest?: string
  ProblemSupplement?: string
  /** "yyyy/MM/dd hh:mm:ss" */
  RectificationDate?: string | null
}

/** A problem as a form creates it and the phone stores it until it is sent. */
export interface LocalProblem extends ProblemContent {
  /** By this key the server recognises the problem when it is sent again. */
  saveLocalTime: string
  CreateTime: number | string
  pics: PhotoRecord[]
  IsMark?: PlanMark[]
  /** 200: the next synchronisation sends the problem. Otherwise it is a draft. */
  missionStatus?: number
}

/** A problem as the server sends it. */
export interface CheckProblemModel extends ProblemContent {
  CheckProblemID: string
  /** Id of the project's organisation. */
  ProOrgID?: string
  CreaterID: string
  CreaterName?: string
  CreateTime: string
  IsDeleted?: boolean
  /** Address of the first picture, in lists. */
  FirstPicUrl?: string | null
}

export interface RecordImage {
  FileUrl: string
  /** With the dot, such as ".jpg". */
  FileType?: string
  Number?: number
}

/** A step on a problem, as the server sends it. */
export interface ProblemTrackingModel {
  ProblemTrackingID: string
  CheckProblemID: string
  ProblemTrackingType: number
  Content?: string | null
  CreaterID?: string
  CreaterName?: string
  CompanyLevelOrgName?: string
  AccountHeadImg?: string | null
  CreateTime: string
  /** Text to show instead of the time. */
  textHint?: string | null
}

export interface ProblemStepResponse {
  ProblemTrackingModel: ProblemTrackingModel
  ProblemTrackingImgList: RecordImage[] | null
}

export interface SyncedProblem {
  CheckProblemModel: CheckProblemModel
  ImgFileList: RecordImage[] | null
  ProblemTrackingList: ProblemStepResponse[] | null
}

/** The part of a project that one main contract covers. */
export interface ContractSection {
  PrimaryContractRangeID: string
  PrimaryContractRangeName: string
}

/** A series of inspections in a project. */
export interface CheckBatch {
  /** Empty for a new batch. */
  CheckBatchID: string
  CheckBatchName: string
  ProID: string
  ProName?: string
  PrimaryContractRangeID: string
  PrimaryContractRangeName: string
  PrincipalID: string
  PrincipalName: string
  CheckAccountStr: string
  CheckAccountNameStr: string
  /** The default period for rectification, in days. Only shown: new problems don't get their deadline from it. */
  RectificationDayCount: number
  CcAccountStr?: string
  CcAccountNameStr?: string
  CreateTime?: string
  IsDeleted?: boolean
  IsClosed?: boolean
}

/** A firm that works on a project. */
export interface Contractor {
  ContractorsID: string
  ContractorsName: string
  OrgID?: string
  ProID?: string
  IsDeleted?: boolean
}
