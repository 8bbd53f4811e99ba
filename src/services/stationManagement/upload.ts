import { DBUtils } from '@/db'
import type { PhotoRecord } from '@/native/photos/records'
import type { UploadedFile } from '@/native/transfers'
import { PROBLEM_STATUS } from '@/services/checkProblems/actions'
import type { ReportProgress } from '@/sync/area'
import { sendPhotos } from '@/sync/photos'
import { sortPhotosWithLayerFirst, isPhotoWithLayer } from '@/sync/pictures'
import {
  type PostRecord,
  type RecordQueue,
  sendRecordExclusively,
  sendRecordQueue,
  WAITING_RECORD_FIELDS,
} from '@/sync/queue'
import { ignoreProgress } from '@/sync/store'
import { UserError } from '@/utils/userError'
import { mergeWithNewestStation } from './merging'
import type { ConstructionEntry, LocalStation, StationFile, StationProblem } from './records'
import { resetDownloadIfStationCopyMissing, deleteUnusedStationFiles, deleteOutdatedStationCopy } from './store'
import { STATION_TABLES } from './tables'
import { MISSION_STATUS } from '@/sync/missionStatus'

const FILES_LOST = '照片上传失败'

const isNew = ({ FileUrl }: StationFile) => !FileUrl
const filesOf = ({ ImgList }: ConstructionEntry) => ImgList ?? []

/** The files to upload for a photo or video: a photo with a layer (such as a watermark) needs the layer, too. */
const partsOf = (file: StationFile) =>
  (isPhotoWithLayer(file as PhotoRecord) ? file : { source: file.source }) as PhotoRecord

/** Uploads the files that were added on this phone. Returns the uploaded file for each. */
async function sendFiles(
  entries: readonly ConstructionEntry[],
  report: ReportProgress,
): Promise<Map<StationFile, UploadedFile>> {
  const files = sortPhotosWithLayerFirst(entries.flatMap(filesOf).filter(isNew) as PhotoRecord[]) as StationFile[]
  const sent = await sendPhotos(files.map(partsOf), report).catch((cause: unknown) => {
    throw new UserError(FILES_LOST, { cause })
  })
  return new Map(files.map((file, place) => [file, sent[place]!]))
}

/** Describes a file for the server. `uploadedFile` is set if the file was just uploaded. */
function attached(file: StationFile, { SupervisorTypeCheckItemID }: ConstructionEntry, uploadedFile?: UploadedFile) {
  const { FileUrl, FileName, category, SupervisorLogConstructionID } = file
  if (!uploadedFile) {
    return {
      FileUrl,
      FileName,
      category,
      SupervisorTypeCheckItemID: file.SupervisorTypeCheckItemID,
      SupervisorLogConstructionID,
    }
  }
  const name = isPhotoWithLayer(file as PhotoRecord) && { FileName: uploadedFile.FileName }
  return { FileUrl: uploadedFile.Address, ...name, category, SupervisorTypeCheckItemID }
}

/** Marks a problem without a rectifier as unassigned. Drafts may lack one, and are sent with their record. */
const markIfUnassigned = (problem: StationProblem): StationProblem =>
  problem.RectificationID ? problem : { ...problem, IsDirect: false, Status: PROBLEM_STATUS.UNASSIGNED }

async function send(record: LocalStation, report: ReportProgress, post: PostRecord) {
  const entries = record.ConstructionList ?? []
  const uploadedFiles = await sendFiles(entries, report)
  const { saveLocalTime, SupervisorLog, ConstructionList, CheckDataList } = await mergeWithNewestStation({
    ...record,
    ConstructionList: entries.map((entry) => ({
      ...entry,
      Attachment: JSON.stringify(filesOf(entry).map((file) => attached(file, entry, uploadedFiles.get(file)))),
    })),
  })
  const CheckProblemList = (record.CheckProblemList ?? []).map((problem) => ({
    CheckProblemModel: markIfUnassigned(problem),
    ImgFileList: [],
  }))
  const action = SupervisorLog.SupervisorLogID ? 'SupervisorLogUpdate' : 'SupervisorLogCreate'
  const { PostContent } = await post(action, {
    saveLocalTime,
    SupervisorLog: { ...SupervisorLog, IsCompleted: SupervisorLog.IsCompleted ? 1 : 0 },
    CheckDataList,
    ConstructionList,
    CheckProblemList,
  })
  return PostContent
}

/** Sends a new or changed record with its files. `report` gets the uploaded percentage of the files. */
export const SupervisorLogCreate = (record: LocalStation, report: ReportProgress = ignoreProgress) =>
  sendRecordExclusively(record, (post) => send(record, report, post))

export const stationQueue: RecordQueue<LocalStation> = {
  table: STATION_TABLES.LOCAL,
  waiting: WAITING_RECORD_FIELDS,
  afterRefusal: { update: { missionStatus: MISSION_STATUS.DRAFT } },
  async send(stored, report, post) {
    // The record may have arrived before, without a response.
    const record = { ...stored, knownVersions: stored.knownVersions && [...stored.knownVersions, stored] }
    await send(record, (percent) => report(percent * 0.9), post)
    return (transaction) => deleteOutdatedStationCopy(record, transaction)
  },
  label: ({ SupervisorLog: { SupervisorTypeName } }) => SupervisorTypeName ?? '旁站记录',
  takeBack: (record) => () => resetDownloadIfStationCopyMissing(record),
}

/** Sends the waiting records; drafts stay on the phone. */
export async function uploadStations(progress: ReportProgress = ignoreProgress) {
  const records = await DBUtils.sql.select<LocalStation>(STATION_TABLES.LOCAL, WAITING_RECORD_FIELDS).catch(() => [])
  await sendRecordQueue(stationQueue, progress).finally(() => deleteUnusedStationFiles(records))
}
