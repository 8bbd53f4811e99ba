import { post } from '@/app/request'
import type { SyncArea } from '../area'
import { downloadChanges } from '../download'
import { type Photo, sendPhotos } from '../photos'
import { type QueuedRecord, sendQueue, WAITING } from '../queue'
import { storeChanges } from '../store'
import { sendSteps, type TrackingPlan, withWaitingSteps } from '../tracking'

type QueuedProblem = QueuedRecord & { ProblemDescription?: string; pics?: Photo[] }

interface Image {
  FileUrl: string
}

interface SyncedProblem {
  CheckProblemModel: { CheckProblemID: string }
  ImgFileList: Image[] | null
  ProblemTrackingList: { ProblemTrackingModel: object; ProblemTrackingImgList: Image[] | null }[] | null
}

const plan: TrackingPlan = {
  queue: 't_local_tracking',
  tracking: {
    table: 't_problem_tracking', key: 'ProblemTrackingID', model: 'ProblemTrackingModel',
    images: 'ProblemTrackingImgList', kind: 'ProblemTrackingType',
  },
  problem: { table: 't_check_problem', key: 'CheckProblemID' },
  kinds: {
    2: { action: 'ProblemCommunication' },
    3: { action: 'ProblemPendingRetest', status: 2 },
    4: { action: 'ProblemSalesItems', status: 200 },
    5: { action: 'ProblemNoSalesItems', status: 1 },
    6: { action: 'ProblemInvalid', status: 255 },
  },
}

const addressesOf = (images: Image[] | null) => (images ?? []).map(({ FileUrl }) => FileUrl).filter(Boolean)

async function storeProblems(items: SyncedProblem[]) {
  const problems = items.map(({ CheckProblemModel, ImgFileList }) =>
    ({ ...CheckProblemModel, thumb: ImgFileList?.[0]?.FileUrl ?? '' }))
  await storeChanges('t_check_problem', 'CheckProblemID')(await withWaitingSteps(plan, problems))
  const steps = items.flatMap(({ ProblemTrackingList }) => ProblemTrackingList ?? [])
    .map(({ ProblemTrackingModel, ProblemTrackingImgList }) =>
      ({ ...ProblemTrackingModel, pics: addressesOf(ProblemTrackingImgList) }))
  await storeChanges('t_problem_tracking', 'ProblemTrackingID')(steps)
}

/** Problems that are done, or no longer this user's, leave the phone. */
async function removeProblems(rows: { CheckProblemID: string }[]) {
  const done = rows.filter(({ CheckProblemID }) => CheckProblemID)
    .map(({ CheckProblemID }) => ({ CheckProblemID, IsDeleted: true }))
  await storeChanges('t_check_problem', 'CheckProblemID')([...done])
  await storeChanges('t_problem_tracking', 'CheckProblemID')(done)
}

export default {
  steps: [
    {
      section: 'updata', order: 1, name: '上传检查问题',
      run: ({ report }) => sendQueue<QueuedProblem>({
        table: 't_local_check', waiting: WAITING, label: ({ ProblemDescription }) => ProblemDescription || '检查问题',
        async send(record, reportRecord) {
          const files = await sendPhotos(record.pics ?? [], (percent) => reportRecord(percent * 0.9))
          const ImgFileList = files.map(({ Address, FileType }, Number) => ({ FileUrl: Address, FileType, Number }))
          await post('CreateBatchProblem', { PostContent: [{ CheckProblemModel: record, ImgFileList }] })
        },
      }, report),
    },
    { section: 'updata', order: 2, name: '上传问题跟踪记录', run: ({ report }) => sendSteps(plan, report) },
    {
      section: 'batch', order: 32, name: '同步检查批次', needsProjects: true,
      run: ({ projects, report }) => downloadChanges({
        action: 'GetAtuhCheckBatchList', group: 'check_batch', owners: (projects ?? []).map(({ ProID }) => ProID),
        ownersField: 'ProjectGuidList', store: storeChanges('t_check_batch', 'CheckBatchID', { dropClosed: true }),
      }, report),
    },
    {
      section: 'checkProblem', order: 34, name: '状态发生变化的问题删除', needsProjects: true,
      run: ({ report }) => downloadChanges({
        action: 'SynchronizeMyCompleteCheckProblemList', group: 'check_problem_delete', owners: ['CheckProblemList'],
        timeField: 'UpdateTime', store: removeProblems,
      }, report),
    },
    {
      section: 'checkProblem', order: 35, name: '同步检查问题', needsProjects: true,
      run: ({ report }) => downloadChanges({
        action: 'SynchronizeAuthCheckProblemList', group: 'check_problem', owners: ['CheckBatchGuidList'],
        timeField: 'UpdateTime', store: storeProblems,
      }, report),
    },
  ],
  pictures: {
    t_check_problem: { columns: ['thumb'] },
    t_problem_tracking: { columns: ['AccountHeadImg', 'pics'] },
  },
} satisfies SyncArea
