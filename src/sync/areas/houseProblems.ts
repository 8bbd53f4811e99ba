/*
 * Contributes the steps for house problems: one sends the waiting tracking steps, and two bring
 * the phone's copies up to date. Finished problems are removed at 35.1 and current ones fetched at
 * 35.2, fractions that place both between the whole orders 35 and 36.
 */
import {
  HomeCheckProblemMyCompleteProblems,
  SynchronizeAuthHomeCheckProblemList,
  uploadCustomerProblemsTracking,
} from '@/services/houseProblems'
import { houseTrackingPlan } from '@/services/houseProblems/plan'
import type { SyncArea, SyncProject } from '../area'
import { createTrackingStepQueue } from '../tracking'

const idsOf = (projects: readonly SyncProject[] | null) => (projects ?? []).map(({ ProID }) => ProID)

export default {
  steps: [
    {
      section: 'updata',
      order: 3,
      name: '上传客服问题记录',
      queue: createTrackingStepQueue(houseTrackingPlan),
      complainsOnlyOfRefusals: true,
      run: ({ report }) => uploadCustomerProblemsTracking(report),
    },
    {
      section: 'checkProblem',
      order: 35.1,
      name: '已完结的验房问题删除',
      isUncounted: true,
      needsProjects: true,
      // The ids go under a different property than in the next step, although both send the same
      // projects.
      run: ({ projects, report }) =>
        HomeCheckProblemMyCompleteProblems({ customer_problem_delete: idsOf(projects) }, report),
    },
    {
      section: 'checkProblem',
      order: 35.2,
      name: '同步验房问题',
      isUncounted: true,
      needsProjects: true,
      run: ({ projects, report }) => SynchronizeAuthHomeCheckProblemList({ customer_problem: idsOf(projects) }, report),
    },
  ],
} satisfies SyncArea
