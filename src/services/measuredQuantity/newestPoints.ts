import { refusalOf } from '@/app/request'
import { serverAction, listAction } from '@/app/request/actions'
import { distinct } from '@/utils'
import { isSameContent } from '@/utils/threeWay'
import { readMeasureChildItems, parseSeenPointValues, parsePointValues } from './planPoints'
import {
  combineValuesIntoPoints,
  type SeenPointValue,
  withoutLocalPointFields,
  type StoredCounts,
  type StoredPointValue,
  replaceMeasuredPoints,
} from './points'
import type { LocalMeasure, LocalPointsDetail, MeasureModel, MeasureRecord } from './records'

const findRecords = listAction<Partial<MeasureModel>, MeasureModel>('MeasureList')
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
  const records = await findRecords({ ProID, BuildingID, FloorID, RoomID, MeasureItemID, CheckObj })
  return records.find((record) => record.BuildingUnitID === BuildingUnitID)
}

/**
 * Reads the counts and points that the server has for this party, item and place. They are missing if the server refuses
 * to return the record.
 */
export async function fetchStoredCounts(model: MeasureModel): Promise<StoredCounts> {
  const known = model.MeasureID ?? (await findMeasureOnServer(model))?.MeasureID
  if (!known) return { MeasurePointsDetailList: [] }
  const record = await readRecord(known).catch((error: unknown) => {
    // The server refuses the request, for example because the record was deleted.
    if (refusalOf(error)) return null
    throw error
  })
  return record ?? {}
}

/** Returns the places of points that the user hasn't changed. These points take over other users' changes. */
function untouched(own: readonly StoredPointValue[], seen: readonly SeenPointValue[]): Set<string> {
  const stored = new Map(seen.filter(({ isStored }) => isStored).map((value) => [placeOf(value), value.num]))
  const touched = new Set(own.filter((value) => !isSameContent(stored.get(placeOf(value)), value.num)).map(pointOf))
  return new Set(own.map(pointOf).filter((point) => !touched.has(point)))
}

/**
 * Merges the record's points with the changes that other users have sent since the author opened the plan. Several
 * people of a party may measure on the same plan.
 */
export async function mergeWithNewestPoints(record: LocalMeasure): Promise<LocalMeasure> {
  const rows = record.MeasurePointsDetailList as LocalPointsDetail[] | null | undefined
  if (!rows?.length) return record
  const sent = { ...record, MeasurePointsDetailList: rows.map(withoutLocalPointFields) }
  const { MeasurePointsDetailList: stored } = await fetchStoredCounts(record.MeasureModel)
  // Without the server's points, the user's points are sent unchanged.
  if (!stored) return sent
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
  if (isSameContent(values, own)) return sent
  const childItems = await readMeasureChildItems(distinct(rows.map(({ MeasureItemID }) => MeasureItemID)))
  const measured = rows.flatMap(({ childItem }) => childItem ?? [])
  return replaceMeasuredPoints(
    sent,
    combineValuesIntoPoints(values, distinct([...childItems, ...measured], 'MeasureChildItemID')),
  )
}
