import type { Edited } from '../edits'

/** Who a worker is, and for whom he works. */
export interface PersonnelRecord extends Edited {
  PRID?: string
  Name: string
  Mobile: string
  IDCard: string
  /** Address of the head photo; empty without one. */
  HeadImg: string
  /** Empty for "甲方/其他单位". */
  SubordinateUnitsID: string
  SubordinateUnitsName: string
  WorkTypeID: string
  WorkTypeName: string
  WorkTypeParentID: string
  WorkTypeParentName: string
  /** He has returned to work. */
  IsRework: boolean
  /** Of the map that shows where he has been. */
  LocusMapImg: string
  /** Addresses of the health reports, joined with commas. */
  Imgs: string
  IsFollow?: boolean
  IsAbnormal?: boolean
}

export interface RecentTravel {
  /** "湖北/武汉" */
  StartingPoint: string
  ProvinceID: string
  ProvinceName: string
  CityID: string
  CityName: string
  Vehicle: string
  FlightNumber?: string | null
  TravelDate: string | null
}

export interface ContactHistory {
  /** He was in Hubei, or passed Wuhan. */
  IsStay: boolean | null
  IsContact: boolean | null
  Remark: string
}

export interface Detection {
  /** A category of `FEVER` and `NORMAL`, or degrees as they were measured. */
  Temperature: number | string | null
  IsDiscomfort: boolean | null
  Remark?: string
}

/** A check that the server keeps. */
export interface DetectionRecord extends Detection, Edited {
  DIID: string
  PRID: string
  CreateTime: string
}

/** Everything that is known of one worker. */
export interface WorkerRecord {
  PersonnelRecordModel: PersonnelRecord
  RecentTravelModel: RecentTravel
  ContactHistoryModel: ContactHistory
  DetectionInformationModel: Detection | null
}

/** The same on its way to the server; without `PRID` the worker is new. */
export interface WorkerRegistration extends WorkerRecord {
  PRID?: string
  ProjectID: string
  ProjectName: string
}

export interface Worker {
  PRID: string
  Name: string
  Mobile: string
  HeadImg: string
  IDCard: string
  IsFollow: boolean
  IsAbnormal: boolean
  IsRework: boolean
  /** How often he was checked today. */
  TodayFrequency: number
}

export interface WorkerFilter {
  SubordinateUnitsID?: string
  WorkTypeID?: string
}

export const SEARCH = { all: 0, untested: 1, followed: 2, abnormal: 3, notReturned: 4 } as const

export interface WorkerWish extends WorkerFilter {
  ProjectID: string
  SearchType: number
  SearchContent: string
  OrderBy: string
}

export type WorkerCounts = Partial<
  Record<'TotalNumber' | 'NoReworkNumber' | 'UndetectedNumber' | 'FollowNumber' | 'AbnormalNumber', number>
>

export interface CheckResult {
  /** Of today's checks. */
  Count: number
  IsAbnormal: boolean
}

export interface Material {
  AntiepidemicMaterialID: string
  AntiepidemicMaterialName: string
  Unit: string
}

export interface MaterialCount {
  AntiepidemicMaterialID: string
  NeedQuantity: number | null
  StockQuantity: number | null
  LackQuantity: number | null
}

export interface MaterialInventory {
  AntiepidemicMaterialList?: Material[] | null
  MaterialInventoryList?: MaterialCount[] | null
}

export interface MaterialLine extends Material {
  /** The formula of the need; without one people enter the need. */
  Value?: string | null
  /** The formula with the count of workers in it. */
  expression: string | null
  NeedQuantity: number | null
  StockQuantity: number | null
}

export interface InventorySave {
  ProjectID: string
  ProjectName: string
  CheckDate: string
  DetailList: (MaterialLine & { ObjIndex: number })[]
}

export interface DisinfectionArea {
  AreaID: string
  ArealName: string
}

export interface DisinfectionRecord {
  AreaID: string
  CreaterName: string
  CreateTime: string
  Remark?: string | null
  /** Text of a list of addresses. */
  Appendix: string | null
}

export interface NewDisinfection extends DisinfectionArea {
  ObjIndex: number
  ProjectID: string
  ProjectName: string
  CheckDate: string
  Remark: string
  Appendix: string
}

/** Settings of the server, by the ids under which it keeps them. */
export const SETTINGS = {
  /** How often a worker can be checked on a day. */
  DAILY_LIMIT: '13C5CB0F-5C72-4448-91D8-6BFCCAB6A79C',
  WORK_TYPES: '3e6ffbd7-2e46-4d7a-b7cb-0f35f6a70258',
  HEALTH_REPORT: '24ce88ea-7f8b-4c4c-941f-c618a3f48d83',
  LOCUS_MAP: '85265f69-afb2-4fb7-a582-a677b4e6ac3b',
  MATERIALS: '6b4d1a67-47c3-42dc-99da-77619fa6081c',
} as const
