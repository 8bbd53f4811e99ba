import { action } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { readDrafts } from '@/services/drafts'
import type { Report } from '@/sync/area'
import { downloadChanges } from '@/sync/download'
import { sendPhotos } from '@/sync/photos'
import { drawnFirst } from '@/sync/pictures'
import { type PostRecord, sendAlone, sendQueue, WAITING } from '@/sync/queue'
import { noReport } from '@/sync/store'
import { hash } from '@/utils'
import { type DoneProblem, removeProblems, storeProblems } from './copies'
import { clearLeftovers } from './leftovers'
import type { LocalProblem, RecordImage, SyncedProblem } from './records'

const DRAFTS = 't_local_check'
const queue = { table: DRAFTS, waiting: WAITING }

/** Identifies what a form makes, through every draft and every attempt: ask for it once, when the form opens. */
export const newSaveTime = () => hash(`${Date.now()} ${Math.random()}`)

async function sendProblem(record: LocalProblem, report: Report, post: PostRecord): Promise<void> {
  const files = await sendPhotos(drawnFirst(record.pics ?? []), (percent) => report(percent * 0.9))
  const ImgFileList: RecordImage[] = files.map(({ Address, FileType }, Number) => ({ FileUrl: Address, FileType, Number }))
  await post('CreateBatchProblem', [{ CheckProblemModel: record, ImgFileList }])
  report(100)
}

/** The one id in it stands for all batches. */
interface OfBatches {
  CheckBatchGuidList: string[]
}

const ofBatches = ({ CheckBatchGuidList }: OfBatches) =>
  ({ content: { CheckBatchGuidList }, listKey: 'CheckBatchGuidList', timeKey: 'UpdateTime' })

export const CheckProblemService = {
  queue,

  /** Registers a problem. Once the server has accepted, this has succeeded, whatever becomes of draft and album. */
  CreateBatchProblem: (record: LocalProblem, report: Report = noReport): Promise<void> =>
    sendAlone(record, async (post) => {
      await sendProblem(record, report, post)
      await clearLeftovers([{ saveLocalTime: record.saveLocalTime, pics: record.pics }])
    }),

  /** Sends the problems that wait for it; drafts stay. */
  async UploadCheckProblem(report: Report = noReport): Promise<void> {
    await clearLeftovers()
    await sendQueue<LocalProblem>({
      ...queue, send: sendProblem,
      label: ({ ProblemDescription }) => ProblemDescription || '检查问题',
    }, report)
  },

  /** Keeps a draft in place of the one before; with `missionStatus` 200 the next synchronisation sends it. */
  updateInsert: (record: LocalProblem) => DBUtils.saveRecords(DRAFTS, 'saveLocalTime', record),

  deleteDraf: (where: { saveLocalTime: string }) => DBUtils.sql.delete(DRAFTS, where),

  readDraft: async (saveLocalTime: string): Promise<LocalProblem | undefined> =>
    (await DBUtils.sql.select<LocalProblem>(DRAFTS, { saveLocalTime }))[0],

  /** Of the daily inspection. */
  countDrafts: async (): Promise<number> => (await readDrafts('getProblemDraft', { ProblemType: '1' })).length,

  /** Brings the open problems that concern the user to the phone, with all that happened to them. */
  SynchronizeAuthCheckProblemList: (content: OfBatches, progress?: Report) =>
    downloadChanges<SyncedProblem, string>({
      ...ofBatches(content), action: 'SynchronizeAuthCheckProblemList', group: 'check_problem', store: storeProblems,
    }, progress),

  /** Takes those from the phone that are done, or no longer the user's. */
  SynchronizeMyCompleteCheckProblemList: (content: OfBatches, progress?: Report) =>
    downloadChanges<DoneProblem, DoneProblem>({
      ...ofBatches(content), action: 'SynchronizeMyCompleteCheckProblemList', group: 'check_problem_delete',
      store: removeProblems,
    }, progress),

  ReassignCheckProblem: action<unknown>('ReassignCheckProblem'),
  ReassignRectification: action<unknown>('ReassignRectification'),
}
