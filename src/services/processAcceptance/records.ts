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
  /** One account and its name. */
  AcceptanceAccountStr: string
  AcceptanceAccountNameStr: string
  /** Accounts and their names, each joined with commas. */
  CcAccountStr: string
  CcAccountNameStr: string
  /** The places in words, joined with "，". */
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
  /** 1: the acceptor. 2: somebody who gets a copy. */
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

/** A picture that the server has. */
export interface AcceptanceImage {
  BusinessFileID?: string
  FileUrl: string
  FileName?: string
  FileType?: string
}

export interface PointResult {
  /** Empty while the entry exists on this phone alone. */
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
  /** It is being written on this phone. */
  onSelect?: boolean
}

/** One person's result for one acceptance point. */
export interface PointEntry<Image = AcceptanceImage> {
  ProcessAcceptancePointModel: PointResult
  ProcessAcceptancePointImgList: Image[] | null
}

/** A whole acceptance, as the server answers and takes it. */
export interface ProcessAcceptanceRecord<Image = AcceptanceImage> {
  ProcessAcceptanceModel: AcceptanceModel
  ProcessAcceptanceAaccountList: AcceptanceAccount[]
  ProcessAcceptanceSiteList: AcceptanceSite[]
  ProcessAcceptanceSiteLog: AcceptanceLogEntry[]
  ProcessAcceptancePointList: PointEntry<Image>[]
}

/** The state of one place for one process item; a place has a row for each of its acceptances. */
export interface SiteStatus {
  ID: string
  ProcessAcceptanceItemID: string
  BuildingUnitID: string
  FloorID: string
  RoomID: string
  Status: number
  UpdateTime: string | null
  IsDeleted?: boolean
}

/** A row of the lists. */
export interface AcceptanceSummary {
  ProcessAcceptanceID: string
  Status: number
  CreateTime: string
  DeclareTime: string
  EndTime: string | null
  UpdateTime: string
  ImgUrl: string | null
  ProfessionName: string
  ProcessAcceptanceItemName: string
  PositionStr: string
}
