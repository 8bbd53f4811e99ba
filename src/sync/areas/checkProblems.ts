/*
 * Contributes the upload and download steps for check problems, all of them delegated to the
 * services. A full synchronisation first sends the queued problems and their tracking records,
 * then fetches batches, removes problems whose state has changed, and fetches the current ones.
 */
import { CheckBatchService, CheckProblemService, ProblemTrackingService } from '@/services/checkProblems'
import type { SyncArea } from '../area'
import { contentForProjects } from '../download'

export default {
  steps: [
    {
      section: 'updata',
      order: 1,
      name: '上传检查问题',
      queue: CheckProblemService.queue,
      run: ({ report }) => CheckProblemService.UploadCheckProblem(report),
    },
    {
      section: 'updata',
      order: 2,
      name: '上传问题跟踪记录',
      queue: ProblemTrackingService.queue,
      complainsOnlyOfRefusals: true,
      run: ({ report }) => ProblemTrackingService.uploadProblemTracking(report),
    },
    {
      section: 'batch',
      order: 32,
      name: '同步检查批次',
      needsProjects: true,
      run: ({ projects, report }) => CheckBatchService.GetAtuhCheckBatchList(contentForProjects(projects), report),
    },
    {
      section: 'checkProblem',
      order: 34,
      name: '状态发生变化的问题删除',
      needsProjects: true,
      // The list holds a fixed word and no ids of batches. The next step passes a different word
      // in the same field, so the two contents are not interchangeable.
      run: ({ report }) =>
        CheckProblemService.SynchronizeMyCompleteCheckProblemList({ CheckBatchGuidList: ['CheckProblemList'] }, report),
    },
    {
      section: 'checkProblem',
      order: 35,
      name: '同步检查问题',
      needsProjects: true,
      run: ({ report }) =>
        CheckProblemService.SynchronizeAuthCheckProblemList({ CheckBatchGuidList: ['CheckBatchGuidList'] }, report),
    },
  ],
  pictures: {
    t_check_problem: { columns: ['thumb'] },
    t_problem_tracking: { columns: ['AccountHeadImg', 'pics'] },
  },
} satisfies SyncArea
