import type { TrackingPlan } from '@/sync/tracking'
import { statusAfter, STEP } from './actions'
import { happenedTo } from './happenings'

/** How the steps on a problem are stored on the phone and sent to the server. */
export const stepPlan: TrackingPlan = {
  queue: 't_local_tracking',
  refused: 't_local_refused_tracking',
  tracking: {
    table: 't_problem_tracking',
    key: 'ProblemTrackingID',
    model: 'ProblemTrackingModel',
    images: 'ProblemTrackingImgList',
    kind: 'ProblemTrackingType',
  },
  problem: { table: 't_check_problem', key: 'CheckProblemID' },
  happened: happenedTo,
  kinds: {
    [STEP.COMMUNICATE]: { action: 'ProblemCommunication' },
    [STEP.REPLY]: { action: 'ProblemPendingRetest', status: statusAfter(STEP.REPLY) },
    [STEP.AGREE]: { action: 'ProblemSalesItems', status: statusAfter(STEP.AGREE) },
    [STEP.DISAGREE]: { action: 'ProblemNoSalesItems', status: statusAfter(STEP.DISAGREE) },
    [STEP.VOID]: { action: 'ProblemInvalid', status: statusAfter(STEP.VOID) },
  },
}
