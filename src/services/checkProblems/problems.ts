import { serverAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { readDrafts } from '@/services/drafts'
import type { ReportProgress } from '@/sync/area'
import { downloadChanges } from '@/sync/download'
import { createQueuedRecordStore } from '@/sync/localRecords'
import { numberedImageRecords, sendPhotos } from '@/sync/photos'
import { sortPhotosWithLayerFirst } from '@/sync/pictures'
import { type PostRecord, sendRecordExclusively } from '@/sync/queue'
import { ignoreProgress } from '@/sync/store'
import { type FinishedProblem, removeStoredProblems, storeProblems } from './copies'
import { deleteSentProblemDraftsAndPhotos } from './leftovers'
import type { LocalProblem, SyncedProblem } from './records'

async function sendProblem(record: LocalProblem, report: ReportProgress, post: PostRecord): Promise<unknown> {
  const files = await sendPhotos(sortPhotosWithLayerFirst(record.pics ?? []), (percent) => report(percent / 2))
  const { PostContent } = await post('CreateBatchProblem', [
    { CheckProblemModel: record, ImgFileList: numberedImageRecords(files) },
  ])
  report(100)
  return PostContent
}

const problems = createQueuedRecordStore('t_local_check', {
  send: sendProblem,
  label: ({ ProblemDescription }: LocalProblem) => ProblemDescription || '检查问题',
})

type Condition = Partial<Pick<LocalProblem, 'saveLocalTime' | 'ProID' | 'ProblemType' | 'missionStatus'>>

/** Callers pass a list with one invented id, which stands for all batches. */
interface OfBatches {
  CheckBatchGuidList: string[]
}

const ofBatches = ({ CheckBatchGuidList }: OfBatches) => ({
  content: { CheckBatchGuidList },
  listKey: 'CheckBatchGuidList',
  timeKey: 'UpdateTime',
})

export const CheckProblemService = {
  queue: problems.queue,
  drafts: problems,

  /** Registers a problem. Succeeds even if its draft can't be deleted afterwards. */
  CreateBatchProblem: (record: LocalProblem, report: ReportProgress = ignoreProgress): Promise<unknown> =>
    sendRecordExclusively(record, async (post) => {
      const answer = await sendProblem(record, report, post)
      await deleteSentProblemDraftsAndPhotos([{ saveLocalTime: record.saveLocalTime, pics: record.pics }])
      return answer
    }),

  /** Sends the problems that wait on the phone, but no drafts. */
  async UploadCheckProblem(report: ReportProgress = ignoreProgress): Promise<void> {
    await deleteSentProblemDraftsAndPhotos()
    await problems.sendWaiting(report)
  },

  /**
   * Saves a problem in place of those on the phone that match `where`. With `missionStatus` 200, the next
   * synchronisation sends the problem.
   */
  async updateInsert(record: LocalProblem, where?: Condition): Promise<string> {
    await problems.save(record, where)
    return '保存成功！'
  },

  async deleteDraf(where: Condition): Promise<string> {
    await DBUtils.sql.delete(problems.queue.table, where)
    return '删除成功！'
  },

  readDraft: problems.read,

  /** Counts the drafts of the daily inspection. */
  countDailyDrafts: async (): Promise<number> => (await readDrafts('getProblemDraft', { ProblemType: '1' })).length,

  /** Downloads the open problems that the server selects for the user, with all their steps. */
  SynchronizeAuthCheckProblemList: (content: OfBatches, progress?: ReportProgress) =>
    downloadChanges<SyncedProblem, string>(
      {
        ...ofBatches(content),
        action: 'SynchronizeAuthCheckProblemList',
        group: 'check_problem',
        store: storeProblems,
        idOf: ({ CheckProblemModel }) => CheckProblemModel.CheckProblemID,
      },
      progress,
    ),

  /** Deletes the problems from the phone that are finished, or that the server no longer selects for the user. */
  SynchronizeMyCompleteCheckProblemList: (content: OfBatches, progress?: ReportProgress) =>
    downloadChanges<FinishedProblem, FinishedProblem>(
      {
        ...ofBatches(content),
        action: 'SynchronizeMyCompleteCheckProblemList',
        group: 'check_problem_delete',
        store: removeStoredProblems,
      },
      progress,
    ),

  ReassignCheckProblem: serverAction<unknown>('ReassignCheckProblem'),
  ReassignRectification: serverAction<unknown>('ReassignRectification'),
}
