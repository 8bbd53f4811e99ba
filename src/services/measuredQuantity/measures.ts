import { serverAction, listAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { deletePhotos } from '@/services/album'
import type { ReportProgress } from '@/sync/area'
import { createLocalRecordStore } from '@/sync/localRecords'
import { type PhotoToSend, sendPhotos } from '@/sync/photos'
import {
  type PhoneTableUpdate,
  type PostRecord,
  sendRecordExclusively,
  sendRecordQueue,
  WAITING_RECORD_FIELDS,
} from '@/sync/queue'
import { ignoreProgress } from '@/sync/store'
import { registerSentPhotosAsDownloaded } from '@/sync/tracking'
import { logAndReturn, recordTimeInMs } from '@/utils'
import { keepSentPoints, storeSavedMeasure, SynchronizeMeasureList } from './copies'
import type { LocalMeasure, MeasureImage, MeasureItem, MeasurePhoto, MeasureRecord } from './records'
import { measuredSubjectOf } from './rules'
import { isFromPlan, mergeIntoStoredMeasure, type StoredMeasure } from './storedRecord'
import { type StoredModel, MEASURE_TABLES } from './tables'

const isOnServer = ({ FileUrl }: MeasurePhoto) => Boolean(FileUrl)

const photosToSend = (photos: readonly MeasurePhoto[]) =>
  photos.filter((photo) => !isOnServer(photo)) as (MeasurePhoto & PhotoToSend)[]

/**
 * Returns true if the phone's copy is newer than `record`: a download may have brought the result of an earlier
 * attempt. Such a copy must stay, because the next download doesn't bring it again.
 */
async function hasNewerCopy({ MeasureModel, saveLocalTime }: LocalMeasure): Promise<boolean> {
  const MeasureID = MeasureModel?.MeasureID
  if (!MeasureID) return false
  const [copy] = await DBUtils.sql.select<StoredModel>(MEASURE_TABLES.MODELS, { MeasureID })
  return recordTimeInMs(copy?.UpdateTime) > Number(saveLocalTime)
}

/** Sends a record, completed with what the server has for the same party, item and place. Returns the response. */
async function sendMerged<Answer>(
  record: LocalMeasure,
  send: (whole: StoredMeasure) => Promise<{ PostContent: Answer }>,
  stored?: StoredMeasure | null,
): Promise<Answer> {
  const whole = await mergeIntoStoredMeasure(record, stored)
  const { PostContent } = await send(whole)
  await keepSentPoints(record.MeasureModel, whole.MeasurePointsDetailList).catch(logAndReturn('keepSentPoints'))
  return PostContent
}

async function sendQueued(
  record: LocalMeasure,
  report: ReportProgress,
  post: PostRecord,
  answers: unknown[],
): Promise<PhoneTableUpdate> {
  const photos = record.ImgFileList ?? []
  const files = await sendPhotos(photosToSend(photos), (percent) => report(percent / 2))
  await registerSentPhotosAsDownloaded(photosToSend(photos), files)
  report(50)
  const added = files.map(({ Address, FileName, FileType }) => ({
    FileUrl: Address,
    BusinessFileName: FileName,
    FileType,
  }))
  const ImgFileList = [...added, ...photos.filter(isOnServer), ...(record.onlineImg ?? [])]
  answers.push(await sendMerged({ ...record, ImgFileList }, (whole) => post('BatchSaveMeasure', [whole])))
  report(100)
  const outdated = (await hasNewerCopy(record)) ? [] : (record.MeasureDetailList ?? [])
  const details = outdated.flatMap(({ MeasureDetailID }) => MeasureDetailID ?? [])
  return async (transaction) => {
    // Deletes outdated copies of the rows: the next download brings the new ones.
    await DBUtils.sql.create(MEASURE_TABLES.DETAILS, ['MeasureDetailID'], null, transaction)
    if (details.length) await DBUtils.sql.delete(MEASURE_TABLES.DETAILS, { MeasureDetailID: details }, transaction)
    if (!isFromPlan(record)) return
    await DBUtils.sql.create(MEASURE_TABLES.LOCAL_POINTS, ['mainID'], null, transaction)
    await DBUtils.sql.delete(MEASURE_TABLES.LOCAL_POINTS, { mainID: record.saveLocalTime }, transaction)
  }
}

export const measureDrafts = createLocalRecordStore<LocalMeasure>(MEASURE_TABLES.LOCAL, {
  photos: ({ ImgFileList }) => (ImgFileList ?? []).filter((photo) => !isOnServer(photo)),
})
const queue = { table: MEASURE_TABLES.LOCAL, waiting: WAITING_RECORD_FIELDS }

const ALL_ITEMS = { OrderBy: 'CreateTime asc', IsDeleted: false }
const getItems = listAction<typeof ALL_ITEMS, MeasureItem>('GetListMeasureItem')

export const MeasureService = {
  queue,

  sendPhotos: ({ ImgFileList }: LocalMeasure) => sendPhotos(photosToSend(ImgFileList ?? []), ignoreProgress),

  /**
   * Sends a record with its photos. Succeeds once the server has accepted the record, even if the phone's copy can't be
   * updated. `stored` is what the server has for the same party, item and place, if the caller has just read it.
   */
  SaveMeasure: (record: LocalMeasure, stored?: StoredMeasure | null): Promise<MeasureRecord | null> =>
    sendRecordExclusively(record, async (post) => {
      const photos = record.ImgFileList ?? []
      const files = await MeasureService.sendPhotos(record)
      const added = files.map(({ Address, FileType }): MeasureImage => ({ FileUrl: Address, FileType }))
      const ImgFileList = [...photos.filter(isOnServer), ...added]
      const PostContent = await sendMerged(
        { ...record, ImgFileList },
        (whole) => post<MeasureRecord>('SaveMeasure', whole),
        stored,
      )
      const after = [deletePhotos(photosToSend(photos)), storeSavedMeasure(PostContent, isFromPlan(record))]
      for (const work of after) await work.catch(logAndReturn('SaveMeasure'))
      return PostContent
    }),

  /** Sends the waiting measurements; drafts stay on the phone. Returns the server's responses. */
  async AllSynchronizeSaveMeasure(progress: ReportProgress = ignoreProgress): Promise<unknown[]> {
    const answers: unknown[] = []
    await sendRecordQueue<LocalMeasure>(
      {
        ...queue,
        // One party's measurements of the same item and place are sent in their order.
        subjectOf: ({ MeasureModel }) => measuredSubjectOf(MeasureModel ?? {}),
        label: ({ MeasureModel }) => MeasureModel?.MeasureItemName ?? '实测实量',
        send: (record, report, post) => sendQueued(record, report, post, answers),
      },
      progress,
    )
    return answers.flat()
  },

  /** Saves the record in place of the one with the same key, and deletes the records that match the second argument. */
  updateInsert: measureDrafts.save,

  SynchronizeMeasureList,

  GetSingleDetails: serverAction<string, MeasureRecord>('GetSingleDetails'),

  /** All items and sub-items, the oldest first. With `ParentID`: only the sub-items of that item. */
  async GetListMeasureItem(ParentID?: string): Promise<MeasureItem[]> {
    const items = await getItems(ALL_ITEMS)
    return ParentID ? items.filter((item) => item.ParentID === ParentID) : items
  },
}
