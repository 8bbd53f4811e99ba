import type { TrackingPlan } from '@/sync/tracking'
import { HOUSE_PROBLEM_STEP, houseStatusAfterStep } from './actions'
import { readHouseProblemBeforeStep } from './happenings'

export const HOUSE_PROBLEM_TABLE = 't_customer_problem'
export const HOUSE_TRACKING_TABLE = 't_customer_tracking'

const { FEEDBACK, REPLY, RETURN } = HOUSE_PROBLEM_STEP

/** How the steps on a house problem are stored on the phone and sent to the server. */
export const houseTrackingPlan: TrackingPlan = {
  queue: 't_local_customer_tracking',
  afterRefusal: { moveTo: 't_local_refused_customer_tracking', onlyIfLate: true },
  tracking: {
    table: HOUSE_TRACKING_TABLE,
    key: 'HomeProblemTrackingID',
    model: 'HomeProblemTrackingModel',
    images: 'HomeProblemTrackingImgList',
    kind: 'HomeProblemTrackingType',
  },
  problem: { table: HOUSE_PROBLEM_TABLE, key: 'HomeCheckProblemID', field: 'CheckProblemID' },
  readBeforeStep: readHouseProblemBeforeStep,
  kinds: {
    [FEEDBACK]: { action: 'HomeCheckProblemCommunication' },
    [REPLY]: { action: 'HomeCheckProblemPendingRetest', status: houseStatusAfterStep[REPLY] },
    [RETURN]: { action: 'HomeCheckProblemGoBack', status: houseStatusAfterStep[RETURN] },
  },
  namesPhotos: true,
}
