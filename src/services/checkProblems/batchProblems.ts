import { post } from '@/app/request'
import { paged } from '@/app/request/actions'
import type { QueriedFilter, QueriedProblem } from './queries'

type OfBatch = QueriedFilter & { CheckBatchID: string }

/** How many problems there are in a status. */
interface StatusCount {
  int1: number
  int2: number
}

/** What was found in one special inspection. */
export const BatchProblemService = {
  getOnLineData: paged<OfBatch, QueriedProblem>('GetPCCheckProblemPageList'),

  /**
   * Answers the whole response: `Callback` holds the share that is done, and the share that was done in time, as parts
   * of 1.
   */
  CheckProblemGetStatusGroup: (PostContent: OfBatch) =>
    post<StatusCount[] | null>('CheckProblemGetStatusGroup', { PostContent }),
}
