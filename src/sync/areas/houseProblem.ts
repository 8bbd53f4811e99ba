/*
 * Sends the tracking steps of customer problems that wait on the phone. The plan is plain data
 * about tables, keys and server actions, and `sendSteps` does the work according to it.
 */
import type { Report, SyncArea } from '../area'
import { noReport } from '../store'
import { sendSteps, type TrackingPlan } from '../tracking'

/**
 * Each entry under `kinds` pairs a kind of step with its server action. Kinds 3 and 7 also name a
 * status, 2 and 9; kind 2 names none.
 */
const plan: TrackingPlan = {
  queue: 't_local_customer_tracking',
  refused: 't_local_refused_customer_tracking',
  tracking: {
    table: 't_customer_tracking', key: 'HomeProblemTrackingID', model: 'HomeProblemTrackingModel',
    images: 'HomeProblemTrackingImgList', kind: 'HomeProblemTrackingType',
  },
  problem: { table: 't_customer_problem', key: 'HomeCheckProblemID', field: 'CheckProblemID' },
  kinds: {
    2: { action: 'HomeCheckProblemCommunication' },
    3: { action: 'HomeCheckProblemPendingRetest', status: 2 },
    7: { action: 'HomeCheckProblemGoBack', status: 9 },
  },
  namesPhotos: true,
}

/** Sends the steps that wait for it. */
export const uploadCustomerProblemsTracking = (progress: Report = noReport) => sendSteps(plan, progress)

export default {
  steps: [{
    section: 'updata', order: 3, name: '上传客服问题记录', queue: { table: plan.queue }, complainsOfAnswers: true,
    run: ({ report }) => uploadCustomerProblemsTracking(report),
  }],
} satisfies SyncArea
