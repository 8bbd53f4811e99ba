/*
 * Sends measurements made on the phone and downloads those of the user's projects. A measurement
 * lies in two tables, its head in one and its lines in the other. After sending, the phone's old
 * lines are removed; a later download replaces heads and lines as a whole, so that no line of an
 * earlier measurement survives.
 */
import { DBUtils } from '@/db'
import type { Report, SyncArea } from '../area'
import { contentFor, downloadChanges, type OfProjects } from '../download'
import { type Photo, sendPhotos } from '../photos'
import { type Effect, type PostRecord, type Queue, type QueuedRecord, sendQueue, WAITING } from '../queue'
import { noReport, storeChanges } from '../store'

const HEADS = 't_measureList_measureModel'
const LINES = 't_measureList_MeasureDetailList'

interface MeasureRecord {
  MeasureModel: { MeasureID: string; MeasureItemName?: string; IsDeleted?: boolean }
  MeasureDetailList: { MeasureDetailID?: string | null }[] | null
  ImgFileList: object[] | null
}

type QueuedMeasure = MeasureRecord & QueuedRecord & { onlineImg?: object[] | null }

/**
 * Tells images that already have an address from photos that still have to be uploaded. An empty
 * `FileUrl` counts as not uploaded.
 */
const isOnServer = (image: object) => 'FileUrl' in image && Boolean(image.FileUrl)

async function sendMeasure(record: QueuedMeasure, report: Report, post: PostRecord): Promise<Effect> {
  const images = record.ImgFileList ?? []
  const photos = images.filter((image) => !isOnServer(image)) as Photo[]
  // Photos take up to 90 percent of the progress: half of them sent reports 45. The rest is left
  // for the post.
  const files = await sendPhotos(photos, (percent) => report(percent * 0.9))
  const added = files.map(({ Address, FileName, FileType }) =>
    ({ FileUrl: Address, BusinessFileName: FileName, FileType }))
  // The posted list is complete: newly sent photos, then images that were already uploaded, then
  // those kept in `onlineImg`.
  const ImgFileList = [...added, ...images.filter(isOnServer), ...(record.onlineImg ?? [])]
  await post('BatchSaveMeasure', [{ ...record, ImgFileList }])
  // Lines without an id are skipped, since an empty array adds nothing in `flatMap`: ids a, null
  // and b give a and b.
  const lines = (record.MeasureDetailList ?? []).flatMap(({ MeasureDetailID }) => MeasureDetailID ?? [])
  // Returned and not run here, because the deletion needs the transaction that the caller
  // supplies. It is reached only after the post has succeeded.
  return async (transaction) => {
    // They are out of date until the next download.
    if (!lines.length) return
    // Comes before the delete because measurements can be sent before any have been downloaded,
    // when the table may not exist yet.
    await DBUtils.sql.create(LINES, ['MeasureDetailID'], null, transaction)
    await DBUtils.sql.delete(LINES, { MeasureDetailID: lines }, transaction)
  }
}

async function storeMeasures(records: MeasureRecord[]): Promise<never[]> {
  const heads = records.map(({ MeasureModel, ImgFileList }) => ({ ...MeasureModel, picUrl: ImgFileList }))
  await storeChanges(HEADS, 'MeasureID')(heads)
  // Measured anew, a record may have fewer lines than before.
  const lines = records.map(({ MeasureModel: { MeasureID } }) => ({ MeasureID, IsDeleted: true }))
  // Keyed by the measurement, these rows mark all its stored lines as deleted. This has to precede
  // the write of the new lines: a measurement that went from five lines to three loses the five,
  // then gets the three. The other way round, the new lines would go too.
  await storeChanges(LINES, 'MeasureID')(lines)
  // Lines of a deleted measurement must not be stored again after the removal above.
  const present = records.filter(({ MeasureModel }) => MeasureModel.IsDeleted !== true)
  await storeChanges(LINES, 'MeasureDetailID')(present.flatMap(({ MeasureDetailList }) => MeasureDetailList ?? []))
  return []
}

const queue: Queue<QueuedMeasure> = {
  table: 't_local_quantity', waiting: WAITING, send: sendMeasure,
  label: ({ MeasureModel }) => MeasureModel?.MeasureItemName ?? '实测实量',
}

/** Sends the measurements that wait for it; drafts stay. */
export const AllSynchronizeSaveMeasure = (progress: Report = noReport) => sendQueue(queue, progress)

export const SynchronizeMeasureList = ({ ProjectGuidList }: OfProjects, progress?: Report) =>
  downloadChanges({
    content: { ProjectGuidList }, action: 'SynchronizeMeasureList', group: 'MeasureListData', store: storeMeasures,
  }, progress)

export default {
  steps: [
    { section: 'updata', order: 5, name: '上传实测实量', queue, run: ({ report }) => AllSynchronizeSaveMeasure(report) },
    {
      section: 'measuredRealQuantity', order: 38, name: '同步实测实量', needsProjects: true,
      run: ({ projects, report }) => SynchronizeMeasureList(contentFor(projects), report),
    },
  ],
} satisfies SyncArea
