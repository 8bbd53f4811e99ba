import { post } from '@/app/request'
import type { EndpointKey } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import type { UploadedFile } from '@/native/transfers'
import type { Report, SyncArea, SyncStep } from '../area'
import { downloadChanges, shares } from '../download'
import { type Photo, sendPhotos } from '../photos'
import { type QueuedRecord, sendingStep, WAITING } from '../queue'
import { noReport, storeChanges } from '../store'

type QueuedProblem = QueuedRecord & {
  CheckProblemModel?: { ProblemDescription?: string } | null
  BaseInfoModel?: { ProblemImagesList: Photo[] | null } | null
}

type QueuedTracking = QueuedRecord & {
  ProblemTracking?: { Content?: string } | null
  ProblemImagesList: Photo[] | null
}

interface SyncedProblems {
  CheckProblemModelList: object[] | null
  ProblemTrackingList: { DesignInspectionProblemTrackingID: string }[] | null
  ProblemImagesList: { DesignInspectionProblemTrackingID: string; FileUrl: string }[] | null
}

const BATCHES = 't_design_inspection_batch'
const PROBLEM_KEY = 'DesignInspectionCheckProblemID'
const TRACKING_KEY = 'DesignInspectionProblemTrackingID'

const asFiles = (files: UploadedFile[]) =>
  files.map(({ Address, FileName, FileType }) => ({ FileUrl: Address, FileName, FileType }))

async function sendProblem({ CheckProblemModel, BaseInfoModel, ...rest }: QueuedProblem, report: Report) {
  const files = asFiles(await sendPhotos(BaseInfoModel?.ProblemImagesList ?? [], (percent) => report(percent * 0.9)))
  await post('BatchCreateProblem', {
    PostContent: [{
      ...rest,
      CheckProblemModel: { ...CheckProblemModel, ...(files[0] && { ImgUrl: files[0].FileUrl }) },
      BaseInfoModel: { ...BaseInfoModel, ProblemImagesList: files },
    }],
  })
}

async function sendTracking(record: QueuedTracking, report: Report) {
  const files = asFiles(await sendPhotos(record.ProblemImagesList ?? [], (percent) => report(percent * 0.9)))
  const ProblemImagesList = files.map((file, index) => ({ ...file, index }))
  await post('BatchCreateTrack', { PostContent: [{ ...record, ProblemImagesList }] })
}

/** What belongs to the batches on the phone, also to those whose own parts were cut off the last time. */
async function downloadParts(
  batchField: string, action: EndpointKey, group: string, table: string, key: string, report: Report,
) {
  const batches = await DBUtils.sql.select<Record<string, string>>(BATCHES)
  const owners = [...new Set(batches.map((batch) => batch[batchField]).filter((id) => id !== undefined))]
  if (!owners.length) return
  await downloadChanges({
    action, group, owners, ownersField: `${batchField}List`,
    timeField: group === 'DepartmentAccount' ? 'LastUpdateTime' : 'UpdateTime',
    store: storeChanges(table, key, { dropClosed: group !== 'DepartmentAccount' }),
  }, report)
}

async function downloadBatches(report: Report) {
  const list = 'design_inspection_batch_list'
  const [reportBatches = noReport, reportPositions = noReport] = shares(2, report)
  await downloadChanges({
    action: 'DesignInspectionBatchList', group: 'designInspection_batch', owners: [list], ownersField: list,
    timeField: 'UpdateTime', fields: { IsDepartment: 1 },
    store: storeChanges(BATCHES, 'DesignInspectionBatchID', { dropClosed: true }),
  }, reportBatches)
  await downloadParts('DesignInspectionBatchID', 'DesignInspectionBatchPositionList', 'dsignInspectionPosition',
    't_design_inspection_position', 'PositionID', reportPositions)
}

const downloadItems = (report: Report) => downloadParts('DesignInspectionTemplateID', 'DesignInspectionCheckItemList',
  'designInspection_checkItemList', 't_design_inspection_checkItemList', 'DesignInspectionCheckItemID', report)

const downloadAccounts = (report: Report) => downloadParts('DesignInspectionBatchID',
  'SynchronizeDepartmentAccountList', 'DepartmentAccount', 't_department_account', 'DepartmentAccountID', report)

async function storeProblems([content]: SyncedProblems[]) {
  const { CheckProblemModelList, ProblemTrackingList, ProblemImagesList } = content!
  await storeChanges('t_check_dsproblem', PROBLEM_KEY)(CheckProblemModelList ?? [])
  const pictures = new Map<string, object[]>()
  for (const image of ProblemImagesList ?? []) {
    pictures.set(image[TRACKING_KEY], [...(pictures.get(image[TRACKING_KEY]) ?? []), image])
  }
  await storeChanges('t_dsproblem_tracking', TRACKING_KEY)((ProblemTrackingList ?? []).map((tracking) =>
    ({ ...tracking, picList: pictures.get(tracking[TRACKING_KEY]) ?? [] })))
}

async function removeProblems(ids: string[]) {
  const done = ids.map((id) => ({ [PROBLEM_KEY]: id, IsDeleted: true }))
  await storeChanges('t_check_dsproblem', PROBLEM_KEY)([...done])
  await storeChanges('t_dsproblem_tracking', PROBLEM_KEY)(done)
}

const problems = (
  order: number, name: string, action: EndpointKey, group: string, store: (rows: never[]) => Promise<unknown>,
): SyncStep => ({
  section: 'designChecking', order, name,
  run: ({ report }) => downloadChanges<never>({
    action, group, owners: ['dsCheckProblem'], ownersField: 'ProjectGuidList', timeField: 'UpdateTime',
    fields: { Type: 1 }, store,
  }, report),
})

export default {
  steps: [
    sendingStep<QueuedProblem>(6, '上传设计巡检', {
      table: 't_local_dsProblem', waiting: WAITING, send: sendProblem,
      label: ({ CheckProblemModel }) => CheckProblemModel?.ProblemDescription || '设计巡检问题',
    }),
    sendingStep<QueuedTracking>(7, '上传设计巡检跟踪记录', {
      table: 't_local_dstracking', waiting: WAITING, send: sendTracking,
      label: ({ ProblemTracking }) => ProblemTracking?.Content || '设计巡检跟踪记录',
    }),
    {
      section: 'designChecking', order: 39, name: '同步设计巡检批次', run: ({ report }) => downloadBatches(report),
      async quick({ report }) {
        await downloadBatches(report)
        await Promise.all([downloadItems(noReport), downloadAccounts(noReport)])
      },
    },
    { section: 'designChecking', order: 40, name: '同步设计巡检检查项', run: ({ report }) => downloadItems(report) },
    {
      section: 'designChecking', order: 41, name: '同步设计巡检出席部门人员',
      run: ({ report }) => downloadAccounts(report),
    },
    problems(42, '同步设计巡检', 'SyncCheckProblemInfoList', 'dsCheckProblemList', storeProblems),
    problems(43, '状态发生变化的问题删除', 'SyncCheckProblemDeleteInfoList', 'dsCheckProblemListDelect', removeProblems),
  ],
  pictures: {
    t_department_account: { columns: ['HeadImg'] },
    t_check_dsproblem: { columns: ['ImgUrl'] },
    t_dsproblem_tracking: { columns: ['picList'] },
  },
} satisfies SyncArea
