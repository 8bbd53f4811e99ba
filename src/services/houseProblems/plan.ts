import type { TrackingPlan } from '@/sync/tracking'
import { HOUSE_STEP, houseStatusAfter } from './actions'
import { happenedToHouse } from './happenings'

export const PROBLEMS = 't_customer_problem'
export const TRACKINGS = 't_customer_tracking'

const { FEEDBACK, REPLY, RETURN } = HOUSE_STEP

/** How the steps on a house problem are stored on the phone and sent to the server. */
export const housePlan: TrackingPlan = {
  queue: 't_local_customer_tracking',
  refused: 't_local_refused_customer_tracking',
  tracking: {
    table: TRACKINGS,
    key: 'HomeProblemTrackingID',
    model: 'HomeProblemTrackingModel',
    images: 'HomeProblemTrackingImgList',
    kind: 'HomeProblemTrackingType',
  },
  problem: { table: PROBLEMS, key: 'HomeCheckProblemID', field: 'CheckProblemID' },
  happened: happenedToHouse,
  kinds: {
    [FEEDBACK]: { action: 'HomeCheckProblemCommunication' },
    [REPLY]: { action: 'HomeCheckProblemPendingRetest', status: houseStatusAfter[REPLY] },
    [RETURN]: { action: 'HomeCheckProblemGoBack', status: houseStatusAfter[RETURN] },
  },
  namesPhotos: true,
  retries: true,
}
