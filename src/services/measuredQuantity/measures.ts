import { action, listOf } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { deletePhotos } from '@/services/album'
import type { Report } from '@/sync/area'
import { localRecords } from '@/sync/localRecords'
import { type Photo, sendPhotos } from '@/sync/photos'
import { type Effect, type PostRecord, sendAlone, sendQueue, WAITING } from '@/sync/queue'
import { noReport } from '@/sync/store'
import { keepPictures } from '@/sync/tracking'
import { logged, momentOf } from '@/utils'
import { storeSaved, SynchronizeMeasureList } from './copies'
import { besideOthers } from './newestPoints'
import type { LocalMeasure, MeasureImage, MeasureItem, MeasurePhoto, MeasureRecord } from './records'
import { type StoredModel, TABLES } from './tables'

const isOnServer = ({ FileUrl }: MeasurePhoto) => Boolean(FileUrl)

const ofPhone = (photos: readonly MeasurePhoto[]) =>
  photos.filter((photo) => !isOnServer(photo)) as (MeasurePhoto & Photo)[]

/** An earlier attempt may have arrived unheard: then a download has brought what it made, and the next one wouldn't. */
async function hasComeSince({ MeasureModel, saveLocalTime }: LocalMeasure): Promise<boolean> {
  const MeasureID = MeasureModel?.MeasureID
  if (!MeasureID) return false
  const [copy] = await DBUtils.sql.select<StoredModel>(TABLES.MODELS, { MeasureID })
  return momentOf(copy?.UpdateTime) > Number(saveLocalTime)
}

async function sendQueued(record: LocalMeasure, report: Report, post: PostRecord, answers: unknown[]): Promise<Effect> {
  const photos = record.ImgFileList ?? []
  const files = await sendPhotos(ofPhone(photos), (percent) => report(percent / 2))
  await keepPictures(ofPhone(photos), files)
  report(50)
  const added = files.map(({ Address, FileName, FileType }) => ({
    FileUrl: Address,
    BusinessFileName: FileName,
    FileType,
  }))
  const ImgFileList = [...added, ...photos.filter(isOnServer), ...(record.onlineImg ?? [])]
  answers.push((await post('BatchSaveMeasure', [{ ...(await besideOthers(record)), ImgFileList }])).PostContent)
  report(100)
  const outdated = (await hasComeSince(record)) ? [] : (record.MeasureDetailList ?? [])
  const details = outdated.flatMap(({ MeasureDetailID }) => MeasureDetailID ?? [])
  return async (transaction) => {
    // They are out of date until the next download.
    await DBUtils.sql.create(TABLES.DETAILS, ['MeasureDetailID'], null, transaction)
    if (details.length) await DBUtils.sql.delete(TABLES.DETAILS, { MeasureDetailID: details }, transaction)
    if (!record.MeasurePointsDetailList?.length) return
    await DBUtils.sql.create(TABLES.LOCAL_POINTS, ['mainID'], null, transaction)
    await DBUtils.sql.delete(TABLES.LOCAL_POINTS, { mainID: record.saveLocalTime }, transaction)
  }
}

/** Of two measurements of the same place, the later one has to arrive last. */
function placeOf({ MeasureModel: model }: LocalMeasure): string {
  const { BuildingID, BuildingUnitID, FloorID, RoomID, MeasureItemID, CheckObj } = model ?? {}
  return [BuildingID, BuildingUnitID, FloorID, RoomID, MeasureItemID, CheckObj].join(' ')
}

export const measureDrafts = localRecords<LocalMeasure>(TABLES.LOCAL, {
  photos: ({ ImgFileList }) => (ImgFileList ?? []).filter((photo) => !isOnServer(photo)),
})
const queue = { table: TABLES.LOCAL, waiting: WAITING }

const ALL_ITEMS = { OrderBy: 'CreateTime asc', IsDeleted: false }
const getItems = listOf<typeof ALL_ITEMS, MeasureItem>('GetListMeasureItem')

export const MeasureService = {
  queue,

  sendPhotos: ({ ImgFileList }: LocalMeasure) => sendPhotos(ofPhone(ImgFileList ?? []), noReport),

  /**
   * Sends a record with its photos. Once the server has accepted, this has succeeded, whatever becomes of the copies. The
   * photos may take minutes: only then `join` lays the record over what others have measured.
   */
  SaveMeasure: (record: LocalMeasure, join = besideOthers): Promise<MeasureRecord | null> =>
    sendAlone(record, async (post) => {
      const photos = record.ImgFileList ?? []
      const files = await MeasureService.sendPhotos(record)
      const added = files.map(({ Address, FileType }): MeasureImage => ({ FileUrl: Address, FileType }))
      const ImgFileList = [...photos.filter(isOnServer), ...added]
      const { PostContent } = await post<MeasureRecord>('SaveMeasure', {
        ...(await join({ ...record, ImgFileList })),
        seen: undefined,
      })
      const after = [
        deletePhotos(ofPhone(photos)),
        storeSaved(PostContent, Boolean(record.MeasurePointsDetailList?.length)),
      ]
      for (const work of after) await work.catch(logged('SaveMeasure'))
      return PostContent
    }),

  /** Sends the measurements that wait for it; drafts stay. Answers what the server has said to all of them. */
  async AllSynchronizeSaveMeasure(progress: Report = noReport): Promise<unknown[]> {
    const answers: unknown[] = []
    await sendQueue<LocalMeasure>(
      {
        ...queue,
        about: placeOf,
        label: ({ MeasureModel }) => MeasureModel?.MeasureItemName ?? '实测实量',
        send: (record, report, post) => sendQueued(record, report, post, answers),
      },
      progress,
    )
    return answers.flat()
  },

  /** Keeps a draft in place of those that meet the condition. */
  updateInsert: measureDrafts.save,

  SynchronizeMeasureList,

  GetSingleDetails: action<string, MeasureRecord>('GetSingleDetails'),

  /** The items and their sub-items, the oldest first; or the sub-items of one. */
  async GetListMeasureItem(ParentID?: string): Promise<MeasureItem[]> {
    const items = await getItems(ALL_ITEMS)
    return ParentID ? items.filter((item) => item.ParentID === ParentID) : items
  },
}
