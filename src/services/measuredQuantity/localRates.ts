import { DBUtils } from '@/db'
import { groupBy, readTime, Utils } from '@/utils'
import type { MeasureItem } from './records'
import { BY_FLOOR, type Counts, heldBy, PARTIES, rateOf } from './rules'
import type { MeasuredFloor, WithRates } from './statistics'
import { type StoredModel, TABLES } from './tables'

type Head = Pick<StoredModel, 'MeasureID' | 'MeasureItemID' | 'CheckObj' | 'BuildingUnitID' | 'FloorID'>

/** What the phone has of the measurements in one building. */
export interface LocalMeasurements {
  floors: readonly MeasuredFloor[]
  heads: readonly Head[]
  /** The points of each record. */
  counts: ReadonlyMap<string, Counts>
}

const missing = (error: unknown): [] => {
  Utils.showErrorTips(error, 'localRates')
  return []
}

const byTime = (one: MeasureItem, other: MeasureItem) => readTime(one.CreateTime).getTime() - readTime(other.CreateTime).getTime()

export const localItems = async () =>
  (await DBUtils.sql.select<MeasureItem>(TABLES.ITEMS, { Level: 1 }).catch(missing)).sort(byTime)

/** Added up by the database: a hundred thousand rows would hold up the page. */
const SUMS = `SELECT MeasureID, SUM(Total) AS Total, SUM(Burst) AS Burst FROM "${TABLES.DETAILS}"
  WHERE MeasureID IN (SELECT MeasureID FROM "${TABLES.MODELS}" WHERE BuildingID = ?) GROUP BY MeasureID`

async function readCounts(BuildingID: string): Promise<LocalMeasurements['counts']> {
  const { rows } = await DBUtils.sql.execute(SUMS, [DBUtils.jSDataToDatabaseData(BuildingID)])
  const sums = DBUtils.DBRowsToArray<Counts & { MeasureID: string }>(rows)
  return new Map(sums.map((sum) => [sum.MeasureID, sum]))
}

export async function readMeasurements(BuildingID: string): Promise<LocalMeasurements> {
  const [heads, floors] = await Promise.all([
    DBUtils.sql.select<Head>(TABLES.MODELS, { BuildingID }).catch(missing),
    DBUtils.sql.select<MeasuredFloor & { ObjIndex: number }>('t_floor', { BuildingID }).catch(missing),
  ])
  const counts = heads.length ? await readCounts(BuildingID).catch(missing) : []
  return { heads, floors: floors.sort((one, other) => one.ObjIndex - other.ObjIndex), counts: new Map(counts) }
}

/** The rates of an item on each floor: of a record for the floor, or of all rooms together. */
export function localRates(
  { floors, heads, counts }: LocalMeasurements, { MeasureItemID, MeasureMode }: Pick<MeasureItem, 'MeasureItemID' | 'MeasureMode'>,
  unit: string,
): WithRates<MeasuredFloor>[] {
  const byFloor = groupBy(heads.filter((head) => head.MeasureItemID === MeasureItemID), ({ FloorID }) => FloorID)
  return floors.map((floor) => {
    const measured = byFloor.get(floor.FloorID) ?? []
    return { ...floor, arr: PARTIES.map((party) => {
      const own = measured.filter(({ CheckObj }) => CheckObj === party)
      const counted = MeasureMode === BY_FLOOR
        ? heldBy(own, unit).slice(0, 1) : own.filter(({ BuildingUnitID }) => BuildingUnitID === unit)
      return rateOf(counted.flatMap(({ MeasureID }) => counts.get(MeasureID) ?? []))
    }) }
  })
}
