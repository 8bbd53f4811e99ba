import type { TrackingPlan } from '@/sync/tracking'
import { problemStatusAfterStep, PROBLEM_STEP } from './actions'
import { readProblemBeforeStep } from './happenings'

/** How the steps on a problem are stored on the phone and sent to the server. */
export const problemTrackingPlan: TrackingPlan = {
  queue: 't_local_tracking',
  afterRefusal: { moveTo: 't_local_refused_tracking' },
  tracking: {
    table: 't_problem_tracking',
    key: 'ProblemTrackingID',
    model: 'ProblemTrackingModel',
    images: 'ProblemTrackingImgList',
    kind: 'ProblemTrackingType',
  },
  problem: { table: 't_check_problem', key: 'CheckProblemID' },
  readBeforeStep: readProblemBeforeStep,
  kinds: {
    [PROBLEM_STEP.COMMUNICATE]: { action: 'ProblemCommunication' },
    [PROBLEM_STEP.REPLY]: { action: 'ProblemPendingRetest', status: problemStatusAfterStep(PROBLEM_STEP.REPLY) },
    [PROBLEM_STEP.AGREE]: { action: 'ProblemSalesItems', status: problemStatusAfterStep(PROBLEM_STEP.AGREE) },
    [PROBLEM_STEP.DISAGREE]: { action: 'ProblemNoSalesItems', status: problemStatusAfterStep(PROBLEM_STEP.DISAGREE) },
    [PROBLEM_STEP.VOID]: { action: 'ProblemInvalid', status: problemStatusAfterStep(PROBLEM_STEP.VOID) },
  },
}
