/** A contract section of a project, with its construction drawing. */
export interface ContractSection {
  PrimaryContractRangeID: string
  PrimaryContractRangeName: string
  /** Id of the drawing; empty if there is none. */
  ProjectPicID: string
}

export interface PointBuilding {
  BuildingID: string
  BuildingName: string
}

/** A point on the drawing. Users report the progress of its buildings. */
export interface ReportPoint {
  ReportPointID: string
  /** Number of the point, in digits. Unique in its section. */
  Point: string
  /** JSON text: { left, top }, in percent of the drawing's width and height. */
  PointAddress: string
  ProjectID: string
  ContractRangeID: string
  ReportPointBuildingList: PointBuilding[]
}

export type NewReportPoint = Omit<ReportPoint, 'ReportPointID'>

export interface ProgressReport {
  ProjectID: string
  ContractRangeID: string
  ReportPointID: string
  Point: string
  /** Ids of the point's buildings, joined with commas. `BuildingNameStr` has their names. */
  BuildingIDStr: string
  BuildingNameStr: string
  Status: number | null
  Remark: string
  /** People who get a copy: id and name. */
  AcccountList: { string1: string; ID: string }[]
}

export type SentProgressReport = ProgressReport & { ImgList: string[] }

/** A progress report on the server. */
export interface StoredProgressReport extends ProgressReport {
  ReportPointScheduleID: string
  CreateTime: string
}

export interface ListedProgressReport {
  ReportPointScheduleModel: Omit<StoredProgressReport, 'ReportPointScheduleID'> & {
    ReportPointScheduleID?: string | null
  }
  ReportPointScheduleImgList: { ImgUrl: string }[] | null
}

/** Removes leading zeros: the server and users may write "07" for "7". */
export const withoutLeadingZeros = (digits: string) => digits.replace(/^0+(?=\d)/, '')
export const isSamePointNumber = (one: string, other: string) => withoutLeadingZeros(one) === withoutLeadingZeros(other)
