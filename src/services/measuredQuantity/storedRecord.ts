import { serverAction } from '@/app/request/actions'
import { REQUEST_URL } from '@/config/requestUrl'
import { comparablePhotoAddress, isPhotoUploadedWithoutAnswer } from '@/native/transfers/onTheWay'
import { distinct } from '@/utils'
import { isSameContent, mergeThreeWay } from '@/utils/threeWay'
import { readStoredPoints, updateStoredPoints } from './copies'
import { listMeasures } from './lists'
import { parseSeenPointValues, parsePointValues } from './planPoints'
import {
  combineValuesIntoPoints,
  hasTypedCounts,
  meanRate,
  type MeasuredPoint,
  withoutLocalPointFields,
  type StoredPointValue,
  replaceMeasuredPoints,
} from './points'
import type {
  LocalMeasure,
  LocalPointsDetail,
  MeasureDetail,
  MeasureModel,
  MeasurePhoto,
  MeasurePointsDetail,
  MeasureRecord,
} from './records'

/** A record that the server has. */
export type StoredMeasure = MeasureRecord<MeasurePhoto>

/** Fields of a sub-item that depend on each other: a merge takes all of them from the same user. */
export const POINT_COUNT_FIELDS = ['Total', 'Burst', 'PassRate']

export const isFromPlan = ({ MeasurePointsDetailList }: LocalMeasure) => Boolean(MeasurePointsDetailList?.length)

const readRecord = serverAction<string, MeasureRecord>('GetSingleDetails')

/**
 * Reads the record that the server has for the same party, item and place; null if there is none. Adds its points if
 * `record` was measured on a plan.
 */
export async function fetchStoredMeasure(record: LocalMeasure): Promise<StoredMeasure | null> {
  const { ProID, BuildingID, BuildingUnitID, FloorID, RoomID, MeasureItemID, CheckObj } = record.MeasureModel
  const [models] = await Promise.all([
    listMeasures({ ProID, BuildingID, BuildingUnitID, FloorID, RoomID, MeasureItemID }),
    isFromPlan(record) && updateStoredPoints(ProID),
  ])
  // Drafts of earlier versions may hold the party as a text.
  const MeasureID = models.find((model) => String(model.CheckObj) === String(CheckObj))?.MeasureID
  if (!MeasureID) return null
  const stored = await readRecord(MeasureID)
  // Some servers return the points with the record.
  if (!isFromPlan(record) || stored.MeasurePointsDetailList?.length) return stored
  return { ...stored, MeasurePointsDetailList: await readStoredPoints({ ...record.MeasureModel, MeasureID }) }
}

const pointOf = ({ left, top }: StoredPointValue) => `${left} ${top}`
/** Identifies a value on a plan: several child items are measured at the same point. */
const keyOf = (value: StoredPointValue) => `${pointOf(value)} ${value.MeasureChildItemID}`

const numsByKey = (values: readonly StoredPointValue[]) => new Map(values.map((value) => [keyOf(value), value.num]))

/**
 * Merges the points of `rows` with those that the server has: several people of a party may measure on the same plan.
 * Points that the author hasn't changed take over the changes of others.
 */
function mergePoints(rows: readonly LocalPointsDetail[], stored: readonly MeasurePointsDetail[]): MeasuredPoint[] {
  const [own, seen, present] = [parsePointValues(rows), parseSeenPointValues(rows), parsePointValues(stored)]
  const [before, now] = [numsByKey(seen.filter(({ isStored }) => isStored)), numsByKey(present)]
  const changed = new Set(own.filter((value) => !isSameContent(before.get(keyOf(value)), value.num)).map(pointOf))
  const ownOrSeen = new Set([...own, ...seen].map(keyOf))
  const values = [
    ...own.flatMap((value) => {
      if (changed.has(pointOf(value))) return value
      const num = now.get(keyOf(value))
      return num === undefined ? [] : { ...value, num }
    }),
    ...present.filter((value) => !ownOrSeen.has(keyOf(value))),
  ]
  return combineValuesIntoPoints(
    values,
    rows.flatMap(({ childItem }) => childItem ?? []),
  )
}

/** Returns the record with its points merged, and with the server's points of other sub-items. */
function withStoredPoints(record: LocalMeasure, stored: StoredMeasure | null): LocalMeasure {
  if (!isFromPlan(record)) return record
  const storedPoints = stored?.MeasurePointsDetailList ?? []
  const points = mergePoints(record.MeasurePointsDetailList as LocalPointsDetail[], storedPoints)
  const merged = replaceMeasuredPoints(record, points)
  const own = merged.MeasurePointsDetailList!.map((row) => ({
    ...withoutLocalPointFields(row as LocalPointsDetail),
    MeasureID: stored?.MeasureModel.MeasureID ?? null,
    ID: storedPoints.find(({ MeasureChildItemID }) => MeasureChildItemID === row.MeasureChildItemID)?.ID ?? null,
  }))
  // Leaves out the phone's own copy where the counts have changed: another user has measured there since. A new
  // measurement with the same counts isn't noticed.
  const others = REQUEST_URL.MeasurePointsDetailGetList
    ? storedPoints
    : storedPoints.filter(({ MeasureItemID }) => !hasTypedCounts(stored!, MeasureItemID))
  return { ...merged, MeasurePointsDetailList: distinct([...own, ...others], 'MeasureChildItemID') }
}

/**
 * Adds sub-items without counts to what the author has seen of the server's record. His own counts then replace the
 * server's, and a sub-item that he has emptied since is removed from the record.
 */
export const withSeenSubItems = (
  seen: LocalMeasure['seen'],
  rows: readonly Pick<MeasureDetail, 'MeasureItemID'>[],
): StoredMeasure => ({
  MeasureModel: {} as MeasureModel,
  ImgFileList: [],
  ...seen,
  MeasureDetailList: distinct(
    [...(seen?.MeasureDetailList ?? []), ...rows.map(({ MeasureItemID }) => ({ MeasureItemID }) as MeasureDetail)],
    'MeasureItemID',
  ),
})

/** Returns the photos that an attempt without a response has uploaded, and that the author has since deleted. */
function deletedPhotos(record: LocalMeasure, stored: StoredMeasure) {
  if (isFromPlan(record)) return []
  const kept = new Set(record.ImgFileList?.map(comparablePhotoAddress))
  return (stored.ImgFileList ?? []).filter(
    (photo) => isPhotoUploadedWithoutAnswer(photo) && !kept.has(comparablePhotoAddress(photo)),
  )
}

/**
 * Completes a record before it is sent: the author's changes, and all else that the server has for the same party, item
 * and place. A server may replace its whole record with what it gets. Pass `serverRecord` if it has just been read.
 */
export async function mergeIntoStoredMeasure(
  record: LocalMeasure,
  serverRecord?: StoredMeasure | null,
): Promise<StoredMeasure> {
  const stored = serverRecord === undefined ? await fetchStoredMeasure(record) : serverRecord
  const { seen, ...own } = withStoredPoints(record, stored)
  if (!stored) return { ...own, MeasureModel: { ...own.MeasureModel, MeasureID: null } }
  // Points replace typed counts only if their author has agreed: then `seen` contains the sub-item. The authors of points
  // that an earlier version left waiting, without `seen`, have agreed.
  const counted = own.MeasureDetailList.filter(
    ({ MeasureItemID, Total }) => !isFromPlan(own) || (!seen && Total) || !hasTypedCounts(stored, MeasureItemID),
  )
  const before = withSeenSubItems(seen, counted)
  const { value } = mergeThreeWay<StoredMeasure>(
    { ...before, ImgFileList: [...before.ImgFileList!, ...deletedPhotos(own, stored)] },
    own,
    stored,
    { idOf: (entry) => entry.MeasureItemID ?? comparablePhotoAddress(entry), together: POINT_COUNT_FIELDS },
  )
  const { MeasureID } = stored.MeasureModel
  return {
    ...value,
    MeasureModel: { ...value.MeasureModel, MeasureID, PassRate: meanRate(value.MeasureDetailList) },
    MeasurePointsDetailList: own.MeasurePointsDetailList ?? stored.MeasurePointsDetailList,
  }
}
