import { refusalOf } from '@/app/request'
import { serverAction, listAction } from '@/app/request/actions'
import { REQUEST_URL } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { comparablePhotoAddress, isPhotoUploadedWithoutAnswer } from '@/native/transfers/onTheWay'
import { distinct } from '@/utils'
import { isTrueFlag } from '@/utils/flags'
import { isSameContent } from '@/utils/threeWay'
import { MeasurePointsDetailGetList } from './copies'
import { readMeasureChildItems, parseSeenPointValues, parsePointValues } from './planPoints'
import {
  combineValuesIntoPoints,
  meanRate,
  type SeenPointValue,
  withoutLocalPointFields,
  type StoredPointValue,
  replaceMeasuredPoints,
} from './points'
import type {
  LocalMeasure,
  LocalPointsDetail,
  MeasureDetail,
  MeasureImage,
  MeasureModel,
  MeasurePhoto,
  MeasurePointsDetail,
  MeasureRecord,
} from './records'
import { MEASURE_TABLES, type StoredPoints } from './tables'

const listRecords = listAction<Partial<MeasureModel>, MeasureModel & { MeasureID: string }>('MeasureList')

/** Loads the records that match the filter, without deleted ones. */
export const findMeasuresOnServer = async (filter: Partial<MeasureModel>) =>
  (await listRecords(filter)).filter(({ IsDeleted }) => !isTrueFlag(IsDeleted))

const readRecord = serverAction<string, MeasureRecord>('GetSingleDetails')

const pointOf = ({ left, top }: StoredPointValue) => `${left} ${top}`
const placeOf = (value: StoredPointValue) => `${pointOf(value)} ${value.MeasureChildItemID}`

/** Finds the server's record for this party, item and place. */
export async function findMeasureOnServer({
  ProID,
  BuildingID,
  FloorID,
  RoomID,
  MeasureItemID,
  CheckObj,
  BuildingUnitID,
}: MeasureModel): Promise<MeasureModel | undefined> {
  const records = await findMeasuresOnServer({ ProID, BuildingID, FloorID, RoomID, MeasureItemID, CheckObj })
  // Compares the party, too: not every server knows it as a filter.
  return records.find((record) => record.BuildingUnitID === BuildingUnitID && record.CheckObj === CheckObj)
}

/**
 * Reads the record that the server has for this party, item and place, with its points. All fields are missing if the
 * server refuses to return the record.
 */
export async function fetchStoredMeasure(model: MeasureModel): Promise<Partial<MeasureRecord>> {
  const known = model.MeasureID ?? (await findMeasureOnServer(model))?.MeasureID
  if (!known) return { MeasurePointsDetailList: [] }
  const record = await readRecord(known).catch((error: unknown) => {
    // The server refuses the request, for example because the record was deleted.
    if (refusalOf(error)) return null
    throw error
  })
  if (!record || record.MeasurePointsDetailList || !REQUEST_URL.MeasurePointsDetailGetList) return record ?? {}
  // Some servers return the points only by an action of their own.
  await MeasurePointsDetailGetList({ ProjectIDList: [model.ProID] })
  const MeasurePointsDetailList = await DBUtils.sql.select<StoredPoints>(MEASURE_TABLES.POINTS, { MeasureID: known })
  return { ...record, MeasurePointsDetailList }
}

/** Returns the places of points that the user hasn't changed. These points take over other users' changes. */
function untouched(own: readonly StoredPointValue[], seen: readonly SeenPointValue[]): Set<string> {
  const stored = new Map(seen.filter(({ isStored }) => isStored).map((value) => [placeOf(value), value.num]))
  const touched = new Set(own.filter((value) => !isSameContent(stored.get(placeOf(value)), value.num)).map(pointOf))
  return new Set(own.map(pointOf).filter((point) => !touched.has(point)))
}

/** Returns the record with the user's points `rows`, merged with the points that the server has. */
async function mergePoints(
  record: LocalMeasure,
  rows: readonly LocalPointsDetail[],
  stored: readonly MeasurePointsDetail[],
): Promise<LocalMeasure> {
  const [own, seen] = [parsePointValues(rows), parseSeenPointValues(rows)]
  const items = new Set(rows.map((row) => row.MeasureChildItemID))
  const present = parsePointValues(stored).filter(({ MeasureChildItemID: id }) => items.has(id))
  const nums = new Map(present.map((value) => [placeOf(value), value.num]))
  const left = untouched(own, seen)
  const known = new Set([...own, ...seen].map(placeOf))
  const values = own.flatMap((value) => {
    if (!left.has(pointOf(value))) return value
    const num = nums.get(placeOf(value))
    return num === undefined ? [] : { ...value, num }
  })
  values.push(...present.filter((value) => !known.has(placeOf(value))))
  if (isSameContent(values, own)) return record
  const childItems = await readMeasureChildItems(distinct(rows.map(({ MeasureItemID }) => MeasureItemID)))
  const measured = rows.flatMap(({ childItem }) => childItem ?? [])
  return replaceMeasuredPoints(
    record,
    combineValuesIntoPoints(values, distinct([...childItems, ...measured], 'MeasureChildItemID')),
  )
}

/** The record's photos, then those that only the server's record has. */
function mergePhotos(own: readonly MeasurePhoto[], stored: readonly MeasureImage[]): MeasurePhoto[] {
  const known = new Set(own.map(comparablePhotoAddress))
  return [...own, ...stored.filter((photo) => !known.has(comparablePhotoAddress(photo)))]
}

const hasPoints = ({ MeasurePointsDetailList: points }: Partial<MeasureRecord>, { MeasureItemID }: MeasureDetail) =>
  points?.some((row) => row.MeasureItemID === MeasureItemID && Number(row.Total))

/**
 * Turns the record into a change of the server's record, and adds what only the latter has: other sub-items, photos and
 * notes. A server that replaces the whole record would lose them.
 */
function addUnmeasured(record: LocalMeasure, stored: Partial<MeasureRecord>): LocalMeasure {
  const { MeasureModel, MeasurePointsDetailList: points } = record
  const known = stored.MeasureDetailList ?? []
  const own = record.MeasureDetailList.map((row) => {
    const old = known.find(({ MeasureItemID }) => MeasureItemID === row.MeasureItemID)
    // Nobody has set points for this sub-item: its typed counts stay.
    if (old && row.PassRate === null && stored.MeasurePointsDetailList && !hasPoints(stored, row)) return old
    // With these ids the server changes its own row, and adds no second one.
    return { MeasureID: old?.MeasureID, MeasureDetailID: old?.MeasureDetailID, ...row }
  })
  const details = distinct([...own, ...known], 'MeasureItemID')
  const { MeasureID = MeasureModel.MeasureID, Description } = stored.MeasureModel ?? {}
  return {
    ...record,
    MeasureModel: {
      ...MeasureModel,
      MeasureID,
      Description: MeasureModel.Description || Description,
      PassRate: meanRate(details),
    },
    MeasureDetailList: details,
    MeasurePointsDetailList:
      points && distinct([...points, ...(stored.MeasurePointsDetailList ?? [])], 'MeasureChildItemID'),
    ImgFileList: mergePhotos(record.ImgFileList ?? [], stored.ImgFileList ?? []),
  }
}

/** Turns new typed counts into a change of the record that the server has for this party, item and place, if any. */
async function mergeTypedCounts(record: LocalMeasure): Promise<LocalMeasure> {
  if (record.MeasureModel.MeasureID) return record
  const stored = await fetchStoredMeasure(record.MeasureModel)
  if (!stored.MeasureModel) return record
  // An attempt without a response has uploaded the other photos, and the user has since deleted them from the draft.
  const ImgFileList = stored.ImgFileList?.filter((photo) => !isPhotoUploadedWithoutAnswer(photo)) ?? []
  return addUnmeasured(record, { ...stored, ImgFileList })
}

/**
 * Completes a record with what the server has for this party, item and place: a second record would count twice.
 * Several people of a party may measure on the same plan: points that they have changed since the author opened it are
 * merged. Returns typed counts unchanged if they already belong to a record of the server.
 */
export async function mergeWithStoredMeasure(record: LocalMeasure): Promise<LocalMeasure> {
  const rows = record.MeasurePointsDetailList as LocalPointsDetail[] | null | undefined
  if (!rows?.length) return mergeTypedCounts(record)
  const sent = { ...record, MeasurePointsDetailList: rows.map(withoutLocalPointFields) }
  const stored = await fetchStoredMeasure(record.MeasureModel)
  const { MeasurePointsDetailList: points } = stored
  // Without the server's points, the user's points are sent unchanged.
  return addUnmeasured(points ? await mergePoints(sent, rows, points) : sent, stored)
}
