import { refusalOf } from '@/app/request'
import { action, listOf } from '@/app/request/actions'
import { distinct } from '@/utils'
import { readChildItems, seenIn, valuesIn } from './planPoints'
import { pointsOf, type StoredValue, withPoints } from './points'
import type { LocalMeasure, LocalPointsDetail, MeasureModel, MeasureRecord } from './records'

const findRecords = listOf<Partial<MeasureModel>, MeasureModel>('MeasureList')
const readRecord = action<string, MeasureRecord>('GetSingleDetails')

const placeOf = ({ left, top, MeasureChildItemID }: StoredValue) => [left, top, MeasureChildItemID].join(' ')

/** What the server has of the place now, whoever was the first to measure there. */
async function storedPoints({
  MeasureID,
  ProID,
  BuildingID,
  FloorID,
  RoomID,
  MeasureItemID,
  CheckObj,
  BuildingUnitID,
}: MeasureModel) {
  const known =
    MeasureID ??
    (await findRecords({ ProID, BuildingID, FloorID, RoomID, MeasureItemID, CheckObj })).find(
      (record) => record.BuildingUnitID === BuildingUnitID,
    )?.MeasureID
  if (!known) return []
  const record = await readRecord(known).catch((error: unknown) => {
    // It was deleted, and begins anew.
    if (refusalOf(error)) return null
    throw error
  })
  return record?.MeasurePointsDetailList ?? []
}

/** Several people of a party measure on one plan: what others have measured since the author saw it stays beside his points. */
export async function besideOthers(record: LocalMeasure): Promise<LocalMeasure> {
  const rows = record.MeasurePointsDetailList as LocalPointsDetail[] | null | undefined
  if (!rows?.length) return record
  const own = valuesIn(rows)
  const known = new Set([...own, ...seenIn(rows)].map(placeOf))
  const others = valuesIn(await storedPoints(record.MeasureModel)).filter((value) => !known.has(placeOf(value)))
  const sent = { ...record, MeasurePointsDetailList: rows.map((row) => ({ ...row, seen: undefined })) }
  if (!others.length) return sent
  const childItems = await readChildItems(distinct(rows.map(({ MeasureItemID }) => MeasureItemID)))
  return withPoints(sent, pointsOf([...own, ...others], childItems))
}
