import { defineTable } from '../store/table'

export interface ReportPoint {
  ReportPointID: string
  ProjectID: string
  ContractRangeID: string
  Point: number
  PointAddress: string
}

export interface ProgressReport {
  ReportPointScheduleID: string
  ProjectID: string
  ReportPointID: string
  ImgList: string[]
  [field: string]: unknown
}

export const reportPoints = defineTable<ReportPoint>('reportPoint', 'ReportPointID', { project: 'ProjectID' })
export const progressReports = defineTable<ProgressReport>('progressReport', 'ReportPointScheduleID', { project: 'ProjectID' })
