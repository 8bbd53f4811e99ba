import { post } from '@/app/request'
import { pagedAction } from '@/app/request/actions'
import type { FollowUpFilter, ProblemWithImages } from './queries'

type OfBatch = FollowUpFilter & { CheckBatchID: string }

/** `int1`: a status. `int2`: how many problems are in it. */
interface StatusCount {
  int1: number
  int2: number
}

/** Requests the problems of one special inspection, and how many are in each status. */
export const InspectionBatchProblemService = {
  getOnLineData: pagedAction<OfBatch, ProblemWithImages>('GetPCCheckProblemPageList'),

  /**
   * Returns the whole response. Its `Callback` holds the share of settled problems (`Key`) and the share of problems
   * that are not late (`Value`), both from 0 to 1.
   */
  CheckProblemGetStatusGroup: (PostContent: OfBatch) =>
    post<StatusCount[] | null>('CheckProblemGetStatusGroup', { PostContent }),
}
