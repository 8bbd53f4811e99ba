import { post } from '@/app/request'
import { paged } from '@/app/request/actions'
import type { QueriedFilter, QueriedProblem } from './queries'

type OfBatch = QueriedFilter & { CheckBatchID: string }

/** `int2` problems are in status `int1`. */
interface StatusCount {
  int1: number
  int2: number
}

/** Requests the problems of one special inspection, and how many are settled. */
export const BatchProblemService = {
  getOnLineData: paged<OfBatch, QueriedProblem>('GetPCCheckProblemPageList'),

  /**
   * Returns the whole response. Its `Callback` holds the share of settled problems (`Key`) and the share of these that
   * were settled in time (`Value`), both from 0 to 1.
   */
  CheckProblemGetStatusGroup: (PostContent: OfBatch) =>
    post<StatusCount[] | null>('CheckProblemGetStatusGroup', { PostContent }),
}
