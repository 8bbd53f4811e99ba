import { defineTable } from '../store/table'

export interface InspectionBatch {
  InspectionBatchID: string
  InspectionBatchName: string
  ProID: string
  Status: number
  IsClosed: boolean
  images: { FileUrl: string }[]
  details: { InspectionBatchDetailID: string }[]
  [field: string]: unknown
}

export const inspectionBatches = defineTable<InspectionBatch>('inspectionBatch', 'InspectionBatchID', { project: 'ProID' })
