import type { EvaluatedBatch } from '../../src/services/projectPortal/records'
import { defineTable } from '../store/table'

/** What outside inspectors have found on a site; the office enters it. */
export interface StoredEvaluation extends EvaluatedBatch {
  ProID: string
}

export const evaluatedBatches = defineTable<StoredEvaluation>('evaluatedBatch', 'InspectionBatchID', {
  project: 'ProID',
})
