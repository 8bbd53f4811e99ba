/*
 * Contributes the steps for check problems and their tracking records. Orders 1 and 2 send what
 * waits on the phone before orders 32 to 35 fetch batches and problems, so the downloads of a full
 * synchronisation start after the user's own records have had their turn.
 */
import { CheckBatchService, CheckProblemService, ProblemTrackingService } from '@/services/checkProblems'
import type { SyncArea } from '../area'

export default {
  steps: [
    {
      section: 'updata', order: 1, name: '上传检查问题', queue: CheckProblemService.queue,
      run: ({ report }) => CheckProblemService.UploadCheckProblem(report),
    },
    {
      section: 'updata', order: 2, name: '上传问题跟踪记录', queue: ProblemTrackingService.queue,
      run: ({ report }) => ProblemTrackingService.uploadProblemTracking(report),
    },
    {
      section: 'batch', order: 32, name: '同步检查批次', needsProjects: true,
      // `projects` can be null by its type, which gives an empty list of ids here instead of an
      // error.
      run: ({ projects, report }) =>
        CheckBatchService.GetAtuhCheckBatchList((projects ?? []).map(({ ProID }) => ProID), report),
    },
    {
      section: 'checkProblem', order: 34, name: '状态发生变化的问题删除', needsProjects: true,
      run: ({ report }) => CheckProblemService.SynchronizeMyCompleteCheckProblemList(report),
    },
    {
      section: 'checkProblem', order: 35, name: '同步检查问题', needsProjects: true,
      run: ({ report }) => CheckProblemService.SynchronizeAuthCheckProblemList(report),
    },
  ],
  pictures: {
    t_check_problem: { columns: ['thumb'] },
    t_problem_tracking: { columns: ['AccountHeadImg', 'pics'] },
  },
} satisfies SyncArea
