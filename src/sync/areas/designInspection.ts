/*
 * Synchronises design inspections in both directions. Two queues send problems and tracking steps
 * recorded on the phone, uploading their photos before the record itself. The downloads begin with
 * the batches, whose ids and templates decide which positions, people and check items are
 * requested. Problems arrive in slices and are stored together with their tracking steps and
 * images, except those that the user has changed in the meantime. Each download hands
 * `downloadChanges` a function that stores the answer and returns the addresses of pictures.
 */
import { DBUtils } from '@/db'
import { storeDepartmentAccounts, SynchronizeDepartmentAccountList } from '@/services/baseData/people'
import { withUploadedDesignPhotos } from '@/services/designInspection/photos'
import type { DesignProblemBody } from '@/services/designInspection/records'
import { groupBy } from '@/utils'
import type { ReportProgress, SyncArea } from '../area'
import { countAcceptedChanges, createRecordChangedSinceCheck } from '../changedHere'
import { type DownloadContent, downloadChanges } from '../download'
import { namedFileRecords, type PhotoToSend, sendPhotos } from '../photos'
import { type PostRecord, type RecordQueue, type QueuedRecord, sendRecordQueue, WAITING_RECORD_FIELDS } from '../queue'
import type { SlicedLists } from '../slices'
import { pictureAddressesInColumn, ignoreProgress, deleteRowsByIds, createChangedRowsWriter } from '../store'

type QueuedProblem = QueuedRecord & DesignProblemBody

/**
 * A tracking step made on the phone. Its images may be null, which `sendTracking` treats as no
 * photos.
 */
type QueuedTracking = QueuedRecord & {
  ProblemTracking?: { Content?: string } | null
  ProblemImagesList: PhotoToSend[] | null
}

interface SyncedProblems {
  CheckProblemModelList: { DesignInspectionCheckProblemID: string }[]
  ProblemTrackingList: { DesignInspectionProblemTrackingID: string }[]
  ProblemImagesList: { DesignInspectionProblemTrackingID: string; FileUrl: string }[]
}

interface Batch {
  DesignInspectionBatchID: string
  DesignInspectionTemplateID: string
}

const BATCHES = 't_design_inspection_batch'
/**
 * Serves both as the name of a property in the content and as the single entry of its list,
 * because the batches are requested as a whole and not by ids.
 */
const WHOLE_LIST = 'design_inspection_batch_list'
const PROBLEM_KEY = 'DesignInspectionCheckProblemID'
const TRACKING_KEY = 'DesignInspectionProblemTrackingID'

/**
 * The photos go first, since the posted record has to refer to the uploaded files. They fill the
 * first half of the progress: with 60 percent of them sent, the step reports 30. It jumps to 100
 * once the post has succeeded.
 */
async function sendProblem(record: QueuedProblem, report: ReportProgress, post: PostRecord) {
  await post('BatchCreateProblem', [await withUploadedDesignPhotos(record, (percent) => report(percent / 2))])
  report(100)
}

async function sendTracking(record: QueuedTracking, report: ReportProgress, post: PostRecord) {
  const files = namedFileRecords(await sendPhotos(record.ProblemImagesList ?? [], (percent) => report(percent / 2)))
  // Numbers the files from 0 in the order of the photos, so three photos get 0, 1 and 2.
  const ProblemImagesList = files.map((file, index) => ({ ...file, index }))
  // The sent files replace the local photos of the record, because the later property wins over
  // the spread one. The action takes a list, here with a single record.
  await post('BatchCreateTrack', [{ ...record, ProblemImagesList }])
  report(100)
}

/**
 * Several batches can share a template; the set makes sure that its id is requested once. Batches
 * with templates A, B and A give A and B.
 */
const distinctOf = (batches: readonly Batch[], field: keyof Batch) => [...new Set(batches.map((batch) => batch[field]))]

const downloadPositions = (DesignInspectionBatchIDList: string[]) =>
  downloadChanges({
    content: { DesignInspectionBatchIDList },
    action: 'DesignInspectionBatchPositionList',
    group: 'dsignInspectionPosition',
    listKey: 'DesignInspectionBatchIDList',
    timeKey: 'UpdateTime',
    store: createChangedRowsWriter('t_design_inspection_position', 'PositionID', { dropClosed: true }),
  })

const downloadAccounts = (DesignInspectionBatchIDList: string[]) =>
  downloadChanges({
    content: { DesignInspectionBatchIDList },
    action: 'SynchronizeDepartmentAccountList',
    group: 'DepartmentAccount',
    listKey: 'DesignInspectionBatchIDList',
    store: storeDepartmentAccounts,
  })

const downloadItems = (content: DownloadContent, progress?: ReportProgress) =>
  downloadChanges(
    {
      content,
      action: 'DesignInspectionCheckItemList',
      group: 'designInspection_checkItemList',
      listKey: 'DesignInspectionTemplateIDList',
      timeKey: 'UpdateTime',
      store: createChangedRowsWriter('t_design_inspection_checkItemList', 'DesignInspectionCheckItemID', {
        dropClosed: true,
      }),
    },
    progress,
  )

/**
 * Stores batches, and downloads their positions, people and check items. Returns the addresses of the people's
 * pictures. If a part fails, the batches don't count as downloaded and are requested again.
 */
async function storeBatches(batches: Batch[]): Promise<string[]> {
  // Copies the list before the writer gets it, so that the ids below come from all received
  // batches even if the writer changes the array it is given.
  const received = [...batches]
  await createChangedRowsWriter(BATCHES, 'DesignInspectionBatchID', { dropClosed: true })(batches)
  const ids = distinctOf(received, 'DesignInspectionBatchID')
  // The three downloads run at the same time. `Promise.all` keeps the order of its inputs, so
  // `pictures` is the result for the people; the other two results are dropped. One failure
  // rejects the whole call.
  const [pictures] = await Promise.all([
    downloadAccounts(ids),
    downloadPositions(ids),
    downloadItems({ DesignInspectionTemplateIDList: distinctOf(received, 'DesignInspectionTemplateID') }),
  ])
  return pictures
}

export const DesignInspectionBatchList = (content: DownloadContent) =>
  downloadChanges({
    content,
    action: 'DesignInspectionBatchList',
    group: 'designInspection_batch',
    listKey: WHOLE_LIST,
    timeKey: 'UpdateTime',
    store: storeBatches,
  })

/** Downloads the check items of the batches on this phone. */
export async function DesignInspectionCheckItemList(
  content: DownloadContent,
  progress?: ReportProgress,
): Promise<never[]> {
  // Reads the batches from the phone, so the step has to come after the one that stores them
  // (order 40 after 39). Without batches there is nothing to ask for, and no request is made.
  const batches = await DBUtils.sql.select<Batch>(BATCHES)
  if (!batches.length) return []
  // Writes into the caller's object and replaces template ids that it may already hold.
  content.DesignInspectionTemplateIDList = distinctOf(batches, 'DesignInspectionTemplateID')
  await downloadItems(content, progress)
  return []
}

/** `changes`: `countAcceptedChanges()` at the start of the download. Problems that the user has changed since stay. */
async function storeProblems([content]: SlicedLists<SyncedProblems>[], changes: number): Promise<string[]> {
  // The answer comes as a list of slices, of which the first is used here. Each of its three lists
  // may be absent, hence the optional calls below.
  const { CheckProblemModelList, ProblemTrackingList, ProblemImagesList } = content!
  const storeRows = createChangedRowsWriter('t_check_dsproblem', PROBLEM_KEY)
  await CheckProblemModelList?.each((rows) => {
    // Made anew for each group of rows, so that a check from an earlier group is not reused. Rows
    // it reports are filtered out before the write, which leaves the phone's own version in place.
    const isOutdated = createRecordChangedSinceCheck(changes)
    return storeRows(rows.filter((row) => !isOutdated(row[PROBLEM_KEY])))
  })
  // All images are gathered before the tracking steps are stored, because each step is written
  // together with its own images.
  const images = (await ProblemImagesList?.each((rows) => Promise.resolve(rows))) ?? []
  // Images of steps A, A and B give two entries for A and one for B. A step C without images is
  // stored with an empty `picList`.
  const pictures = groupBy(images, (image) => image[TRACKING_KEY])
  const storeSteps = createChangedRowsWriter('t_dsproblem_tracking', TRACKING_KEY)
  await ProblemTrackingList?.each((steps) =>
    storeSteps(steps.map((step) => ({ ...step, picList: pictures.get(step[TRACKING_KEY]) ?? [] }))),
  )
  return pictureAddressesInColumn(images, 'FileUrl')
}

/**
 * Both tables carry the id of the problem, so its tracking steps disappear with it. The empty list
 * says that there are no pictures to fetch.
 */
async function removeProblems(ids: string[]): Promise<never[]> {
  await deleteRowsByIds(['t_check_dsproblem', 't_dsproblem_tracking'], PROBLEM_KEY, ids)
  return []
}

/** Requests the user's problems in all projects. The invented project id stands for all projects. */
const ofUser = (content: DownloadContent) => Object.assign(content, { Type: 1, ProjectGuidList: ['dsCheckProblem'] })

export function SyncCheckProblemInfoList(content: DownloadContent, progress?: ReportProgress) {
  // Has to be read before the request goes out. If it were read when the answer arrives, a change
  // accepted in between would count as old, and the answer would overwrite it.
  const changes = countAcceptedChanges()
  return downloadChanges(
    {
      content: ofUser(content),
      action: 'SyncCheckProblemInfoList',
      group: 'dsCheckProblemList',
      timeKey: 'UpdateTime',
      inSlices: true,
      // The closure ties the count to this download; a second call has its own.
      store: (answer: SlicedLists<SyncedProblems>[]) => storeProblems(answer, changes),
    },
    progress,
  )
}

/** Removes from the phone the problems whose ids the server returns. */
export const delectSyncCheckProblemInfoList = (content: DownloadContent, progress?: ReportProgress) =>
  downloadChanges(
    {
      content: ofUser(content),
      action: 'SyncCheckProblemDeleteInfoList',
      group: 'dsCheckProblemListDelect',
      timeKey: 'UpdateTime',
      store: removeProblems,
    },
    progress,
  )

const problems: RecordQueue<QueuedProblem> = {
  table: 't_local_dsProblem',
  waiting: WAITING_RECORD_FIELDS,
  send: sendProblem,
  // `||` also replaces an empty description, so that a message about the record doesn't lack a
  // name.
  label: ({ CheckProblemModel }) => CheckProblemModel?.ProblemDescription || '设计巡检问题',
}

/**
 * Unlike the problems above, tracking steps that the server refuses have a table of their own to
 * move to.
 */
const steps: RecordQueue<QueuedTracking> = {
  table: 't_local_dstracking',
  afterRefusal: { moveTo: 't_local_refused_dstracking' },
  waiting: WAITING_RECORD_FIELDS,
  send: sendTracking,
  label: ({ ProblemTracking }) => ProblemTracking?.Content || '设计巡检跟踪记录',
}

/** Sends the waiting problems; drafts stay on the phone. */
export const BatchCreateProblem = (progress: ReportProgress = ignoreProgress) => sendRecordQueue(problems, progress)
/**
 * Sends the waiting tracking steps, not the problems: those go through `BatchCreateProblem`.
 */
export const BatchProblem = (progress: ReportProgress = ignoreProgress) => sendRecordQueue(steps, progress)

const section = 'designChecking'

export default {
  steps: [
    {
      section: 'updata',
      order: 6,
      name: '上传设计巡检',
      queue: problems,
      run: ({ report }) => BatchCreateProblem(report),
    },
    {
      section: 'updata',
      order: 7,
      name: '上传设计巡检跟踪记录',
      complaint: '上传设计巡检跟踪记录出现异常',
      queue: steps,
      run: ({ report }) => BatchProblem(report),
    },
    {
      section,
      order: 39,
      name: '同步设计巡检批次',
      quick: true,
      quickUnits: 1,
      namesPictures: true,
      // `run` returns the addresses of the people's pictures, which `namesPictures` announces to
      // the quick synchronisation. `DesignInspectionBatchList` takes no progress function, so none
      // is passed.
      run: () => DesignInspectionBatchList({ IsDepartment: 1, [WHOLE_LIST]: [WHOLE_LIST] }),
    },
    {
      section,
      order: 40,
      name: '同步设计巡检检查项',
      run: ({ report }) => DesignInspectionCheckItemList({}, report),
    },
    {
      section,
      order: 41,
      name: '同步设计巡检出席部门人员',
      run: ({ report }) => SynchronizeDepartmentAccountList({}, report),
    },
    { section, order: 42, name: '同步设计巡检', run: ({ report }) => SyncCheckProblemInfoList({}, report) },
    {
      section,
      order: 43,
      name: '状态发生变化的问题删除',
      run: ({ report }) => delectSyncCheckProblemInfoList({}, report),
    },
  ],
  pictures: {
    t_department_account: { columns: ['HeadImg'] },
    t_check_dsproblem: { columns: ['ImgUrl'] },
    t_dsproblem_tracking: { columns: ['picList'] },
  },
} satisfies SyncArea
