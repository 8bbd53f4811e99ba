import { DBUtils } from '@/db'
import { sqlForColumnWithoutMark } from '@/db/values'
import { storedFloors } from '@/services/buildings/stored'
import { sortedByObjIndex, sortedByCreateTime, groupBy, logAndReturn } from '@/utils'
import type { MeasureItem } from './records'
import {
  MEASURED_BY_FLOOR,
  type PointCounts,
  recordsOfUnitOrBuilding,
  MEASURING_PARTY_IDS,
  pooledPassRateText,
} from './rules'
import type { MeasuredFloor, WithPassRates } from './statistics'
import { type StoredModel, MEASURE_TABLES } from './tables'

const LOG_LABEL = 'localRates'

/** A measurement, with the counts of all its points. */
type Measured = Pick<StoredModel, 'MeasureID' | 'MeasureItemID' | 'CheckObj' | 'BuildingUnitID' | 'FloorID'> &
  PointCounts

/** The measurements in one building that are stored on the phone. */
export interface LocalMeasurements {
  floors: readonly MeasuredFloor[]
  records: readonly Measured[]
}

export const readMeasureItems = async () =>
  sortedByCreateTime(
    await DBUtils.sql.select<MeasureItem>(MEASURE_TABLES.ITEMS, { Level: 1 }).catch(logAndReturn(LOG_LABEL, [])),
  )

const sum = (column: string) => `SUM(${sqlForColumnWithoutMark(column)}) AS ${column}`

/** The database adds up the points: reading a hundred thousand rows would block the page. */
const RECORDS = `SELECT model.MeasureID, MeasureItemID, CheckObj, BuildingUnitID, FloorID, Total, Burst
  FROM "${MEASURE_TABLES.MODELS}" AS model LEFT JOIN
    (SELECT MeasureID, ${sum('Total')}, ${sum('Burst')} FROM "${MEASURE_TABLES.DETAILS}" GROUP BY MeasureID) AS points
    ON points.MeasureID = model.MeasureID
  WHERE BuildingID = ? ORDER BY model.rowid`

async function readRecords(BuildingID: string): Promise<Measured[]> {
  const { rows } = await DBUtils.sql.execute(RECORDS, [DBUtils.jSDataToDatabaseData(BuildingID)])
  return DBUtils.DBRowsToArray(rows)
}

export async function readBuildingMeasurements(BuildingID: string): Promise<LocalMeasurements> {
  const [records, floors] = await Promise.all([
    readRecords(BuildingID).catch(logAndReturn(LOG_LABEL, [])),
    storedFloors({ BuildingID }).catch(logAndReturn(LOG_LABEL, [])),
  ])
  return { records, floors: sortedByObjIndex(floors) }
}

/**
 * The three parties' pass rates for an item on each floor of a unit. They come from the record of the floor, or from
 * those of its rooms, depending on how the item is measured.
 */
export function passRatesByFloor(
  { floors, records }: LocalMeasurements,
  { MeasureItemID, MeasureMode }: Pick<MeasureItem, 'MeasureItemID' | 'MeasureMode'>,
  unit: string,
): WithPassRates<MeasuredFloor>[] {
  const byFloor = groupBy(
    records.filter((record) => record.MeasureItemID === MeasureItemID),
    ({ FloorID }) => FloorID,
  )
  return floors.map((floor) => {
    const measured = byFloor.get(floor.FloorID) ?? []
    return {
      ...floor,
      arr: MEASURING_PARTY_IDS.map((party) => {
        const own = measured.filter(({ CheckObj }) => Number(CheckObj) === party)
        return pooledPassRateText(
          Number(MeasureMode) === MEASURED_BY_FLOOR
            ? recordsOfUnitOrBuilding(own, unit).slice(0, 1)
            : own.filter(({ BuildingUnitID }) => BuildingUnitID === unit),
        )
      }),
    }
  })
}
