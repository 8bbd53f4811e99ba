import type { LastEditFields } from '../edits'

/** Personal data, firm and trade of a worker. */
export interface PersonnelRecord extends LastEditFields {
  PRID?: string
  Name: string
  Mobile: string
  IDCard: string
  /** Address of the portrait photo; empty if there is none. */
  HeadImg: string
  /** Id of the worker's firm; empty for "甲方/其他单位". */
  SubordinateUnitsID: string
  SubordinateUnitsName: string
  WorkTypeID: string
  WorkTypeName: string
  WorkTypeParentID: string
  WorkTypeParentName: string
  /** Whether the worker has returned to work. */
  IsRework: boolean
  /** Address of the picture that shows where the worker has been. */
  LocusMapImg: string
  /** Addresses of the health reports, joined with commas. */
  Imgs: string
  IsFollow?: boolean
  IsAbnormal?: boolean
}

export interface RecentTravel {
  /** Province and city: "湖北/武汉". */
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
  /** Whether the worker was in Hubei, or passed through Wuhan, in the last 14 days. */
  IsStay: boolean | null
  IsContact: boolean | null
  Remark: string
}

export interface HealthCheck {
  /** Measured degrees, or a category: 1 below 37.3 °C, 100 from 37.3 °C. */
  Temperature: number | string | null
  IsDiscomfort: boolean | null
  Remark?: string
}

/** A health check that the server has stored. */
export interface DetectionRecord extends HealthCheck, LastEditFields {
  DIID: string
  PRID: string
  CreateTime: string
}

export interface WorkerRecord {
  PersonnelRecordModel: PersonnelRecord
  RecentTravelModel: RecentTravel
  ContactHistoryModel: ContactHistory
  /** The worker's newest health check; null if he has had none. */
  DetectionInformationModel: (HealthCheck & Partial<DetectionRecord>) | null
}

/** A worker's data as the registration form sends it. A new worker has no `PRID`. */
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
  /** Number of the worker's health checks today. */
  TodayFrequency: number
}

export interface WorkerFilter {
  SubordinateUnitsID?: string
  WorkTypeID?: string
}

export const WORKER_SEARCH_TYPE = { all: 0, untested: 1, followed: 2, abnormal: 3, notReturned: 4 } as const

export interface WorkerSearch extends WorkerFilter {
  ProjectID: string
  SearchType: number
  SearchContent: string
  OrderBy: string
}

export type WorkerCounts = Partial<
  Record<'TotalNumber' | 'NoReworkNumber' | 'UndetectedNumber' | 'FollowNumber' | 'AbnormalNumber', number>
>

export interface CheckResult {
  /** Number of the worker's health checks today. */
  Count: number
  IsAbnormal: boolean
}

export interface PreventionMaterial {
  AntiepidemicMaterialID: string
  AntiepidemicMaterialName: string
  Unit: string
}

export interface MaterialStockCount {
  AntiepidemicMaterialID: string
  NeedQuantity: number | null
  StockQuantity: number | null
  LackQuantity: number | null
}

export interface MaterialInventory {
  AntiepidemicMaterialList?: PreventionMaterial[] | null
  MaterialInventoryList?: MaterialStockCount[] | null
}

export interface MaterialLine extends PreventionMaterial {
  /** Formula of the needed quantity. Without a formula the user enters the quantity. */
  Value?: string | null
  /** The formula with the number of workers filled in: "41*0.3". */
  expression: string | null
  NeedQuantity: number | null
  StockQuantity: number | null
}

export interface PreventionInventoryToSave {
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
  /** JSON text: a list of photo addresses. */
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

/** Ids of the server's settings for epidemic prevention. */
export const PREVENTION_SETTING_IDS = {
  /** How many health checks a worker can have in one day. */
  DAILY_LIMIT: '13C5CB0F-5C72-4448-91D8-6BFCCAB6A79C',
  WORK_TYPES: '3e6ffbd7-2e46-4d7a-b7cb-0f35f6a70258',
  HEALTH_REPORT: '24ce88ea-7f8b-4c4c-941f-c618a3f48d83',
  LOCUS_MAP: '85265f69-afb2-4fb7-a582-a677b4e6ac3b',
  MATERIALS: '6b4d1a67-47c3-42dc-99da-77619fa6081c',
} as const
