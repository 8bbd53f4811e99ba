import type { AcceptancePoint, ProcessAcceptanceItem } from '@/services/baseData'

export type { AcceptancePoint, ProcessAcceptanceItem }

export interface AcceptanceModel {
  ProcessAcceptanceID?: string
  ProcessAcceptanceItemID: string
  ProcessAcceptanceItemName: string
  ProfessionID: string
  ProfessionName: string
  ProID: string
  ProName: string
  ProjectOrgID: string | null
  Status: number
  IsDeleted: boolean
  /** Id of the acceptor's account; the next field is his name. */
  AcceptanceAccountStr: string
  AcceptanceAccountNameStr: string
  /** Accounts that get a copy: ids joined with commas. The next field has their names. */
  CcAccountStr: string
  CcAccountNameStr: string
  /** Names of the places, joined with "，". */
  PositionStr: string
  Schedule?: number
  IsBasement?: number
  AcceptanceNode: number
  AcceptanceAreaJson?: unknown
  CreaterID?: string
  CreateTime: string | number
  UpdateTime?: string
  DeclareTime?: string
  EndTime?: string | null
  ImgUrl?: string
}

export interface AcceptanceSite {
  ID?: string
  ProcessAcceptanceID?: string
  BuildingID: string | null
  BuildingName: string | null
  BuildingUnitID: string | null
  UnitName: string | null
  FloorID: string | null
  FloorName: string | null
  RoomID: string | null
  RoomName: string | null
  IsDeleted: boolean | null
}

export interface AcceptanceAccount {
  ID?: string
  ProcessAcceptanceID?: string
  AccountID: string
  /** 1: the acceptor. 2: a person who gets a copy. */
  AccountType: 1 | 2
}

export interface AcceptanceLogEntry {
  ID: string
  ProcessAcceptanceID: string
  LogType: number
  Content: string | null
  CreaterID: string
  CreaterName: string
  CreaterCompanyLevelName: string
  CreateTime: string
}

/** A picture on the server. */
export interface AcceptanceImage {
  BusinessFileID?: string
  FileUrl: string
  FileName?: string
  FileType?: string
}

export interface PointResult {
  /** Assigned by the server: absent in a new result. */
  ID?: string
  ProcessAcceptanceID: string | null
  AcceptancePointID: string
  AcceptancePointName: string
  ProcessAcceptanceItemID: string
  ProcessAcceptanceItemName: string
  Directions: string | null
  CheckResult: number
  CreaterID: string
  CreaterName: string
  CreateTime: string | number
  IsDeleted?: boolean
  /** True for the result that the user is entering on this phone. */
  onSelect?: boolean
}

/** One person's result for one check point, with its photos. */
export interface PointResultWithPhotos<Image = AcceptanceImage> {
  ProcessAcceptancePointModel: PointResult
  ProcessAcceptancePointImgList: Image[] | null
}

/** A whole acceptance, as the server sends and receives it. */
export interface ProcessAcceptanceRecord<Image = AcceptanceImage> {
  ProcessAcceptanceModel: AcceptanceModel
  ProcessAcceptanceAaccountList: AcceptanceAccount[]
  ProcessAcceptanceSiteList: AcceptanceSite[]
  ProcessAcceptanceSiteLog: AcceptanceLogEntry[]
  ProcessAcceptancePointList: PointResultWithPhotos<Image>[]
}

/** The state of a floor or room for one process item. Each acceptance of the place has its own row. */
export interface AcceptanceSiteStatus {
  ID: string
  ProcessAcceptanceItemID: string
  BuildingUnitID: string
  FloorID: string
  RoomID: string
  Status: number
  UpdateTime: string | null
  IsDeleted?: boolean
}

/** An acceptance as a row of a list. */
export interface AcceptanceSummary {
  ProcessAcceptanceID: string
  Status: number
  IsDeleted?: boolean
  CreateTime: string
  DeclareTime: string
  EndTime: string | null
  UpdateTime: string
  ImgUrl: string | null
  ProfessionName: string
  ProcessAcceptanceItemName: string
  PositionStr: string
}
