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

/** Who has to do what until when. Ids and names of the people copied are joined with commas, in the same order. */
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

/** What a problem is, wherever it is kept: in a form, as a draft, on the server. */
export interface ProblemContent extends ProblemPlace, ProblemPeople {
  ProID: string
  ProName?: string
  OrgID?: string
  /** 1: daily inspection. 2: special inspection. 5: side station. 7: large equipment. */
  ProblemType: number
  /** Registered with its people; otherwise it waits for its assignment. */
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
  /** The level's text. */
  ProblemLevel?: string
  RectificationRequest?: string
  ProblemSupplement?: string
  /** "yyyy/MM/dd hh:mm:ss" */
  RectificationDate?: string | null
}

/** A problem as a form builds it, and as it waits on the phone. */
export interface LocalProblem extends ProblemContent {
  /** Made when the form opens, and kept through every draft and every attempt, so that the problem arrives once. */
  saveLocalTime: string
  CreateTime: number | string
  pics: PhotoRecord[]
  IsMark?: PlanMark[]
  /** 200: goes up with the next synchronisation. Otherwise it is a draft. */
  missionStatus?: number
}

/** A problem as the server answers it. */
export interface CheckProblemModel extends ProblemContent {
  CheckProblemID: string
  /** Of the project: among its people the owner's are searched. */
  ProOrgID?: string
  CreaterID: string
  CreaterName?: string
  CreateTime: string
  IsDeleted?: boolean
  /** In lists alone. */
  FirstPicUrl?: string | null
}

export interface RecordImage {
  FileUrl: string
  /** With its dot. */
  FileType?: string
  Number?: number
}

/** Something that was done to a problem, as the server answers it. */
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
  /** Shown in place of the time. */
  textHint?: string | null
}

export interface AnsweredStep {
  ProblemTrackingModel: ProblemTrackingModel
  ProblemTrackingImgList: RecordImage[] | null
}

export interface SyncedProblem {
  CheckProblemModel: CheckProblemModel
  ImgFileList: RecordImage[] | null
  ProblemTrackingList: AnsweredStep[] | null
}

/** A part of a project that is under one main contract. */
export interface ContractSection {
  PrimaryContractRangeID: string
  PrimaryContractRangeName: string
}

/** A series of inspections in a project. */
export interface CheckBatch {
  /** Empty for a new one. */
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
  /** Days until the deadline of its problems. */
  RectificationDayCount: number
  CcAccountStr?: string
  CcAccountNameStr?: string
  CreateTime?: string
  IsDeleted?: boolean
  IsClosed?: boolean
}

/** A firm at work on a project. */
export interface Contractor {
  ContractorsID: string
  ContractorsName: string
  OrgID?: string
  ProID?: string
  IsDeleted?: boolean
}
