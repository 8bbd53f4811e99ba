import { type PagedResult, post, type RequestFields } from '@/app/request'
import type { QueriedFilter, QueriedProblem } from './queries'

type OfBatch = RequestFields & { PostContent: QueriedFilter & { CheckBatchID: string } }

/** How many problems there are in a status. */
interface StatusCount {
  int1: number
  int2: number
}

/** What was found in one special inspection. Both answer the whole response. */
export const BatchProblemService = {
  getOnLineData: (fields: OfBatch) => post<PagedResult<QueriedProblem>>('GetPCCheckProblemPageList', fields),

  /** `Callback` holds the share that is done, and the share that was done in time, as parts of 1. */
  CheckProblemGetStatusGroup: (fields: OfBatch) => post<StatusCount[]>('CheckProblemGetStatusGroup', fields),
}
