import type { EvaluatedBatch } from '../../src/services/projectPortal/records'
import { defineTable } from '../store/table'

/** The results of an inspection by an outside firm. The office enters them, not the phones. */
export interface StoredEvaluation extends EvaluatedBatch {
  ProID: string
}

export const evaluatedBatches = defineTable<StoredEvaluation>('evaluatedBatch', 'InspectionBatchID', {
  project: 'ProID',
})
