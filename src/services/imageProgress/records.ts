/** A contract section of a project, with its construction drawing. */
export interface ContractSection {
  PrimaryContractRangeID: string
  PrimaryContractRangeName: string
  /** Empty: there is none. */
  ProjectPicID: string
}

export interface PointBuilding {
  BuildingID: string
  BuildingName: string
}

/** A place on the drawing from which people report how far its buildings are. */
export interface ReportPoint {
  ReportPointID: string
  /** Its number, in digits; no other point of the section has it. */
  Point: string
  /** JSON text: where it lies, in percent of the drawing's width and height. */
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
  /** Of the point's buildings, joined with commas. */
  BuildingIDStr: string
  BuildingNameStr: string
  Status: number | null
  Remark: string
  /** Those who get a copy. */
  AcccountList: { string1: string; ID: string }[]
}

export type SentProgressReport = ProgressReport & { ImgList: string[] }

/** As the server has it. */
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

/** "07" and "7" are one number. */
export const plainNumber = (digits: string) => digits.replace(/^0+(?=\d)/, '')
export const isSameNumber = (one: string, other: string) => plainNumber(one) === plainNumber(other)
