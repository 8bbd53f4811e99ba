import type { EvaluatedBatch } from '../../src/services/projectPortal/records'
import { defineTable } from '../store/table'

/** What outside inspectors have found on a site. The office enters it, not the phones. */
export interface StoredEvaluation extends EvaluatedBatch {
  ProID: string
}

export const evaluatedBatches = defineTable<StoredEvaluation>('evaluatedBatch', 'InspectionBatchID', {
  project: 'ProID',
})
