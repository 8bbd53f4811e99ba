import { NO_ID } from '../../utils/noId'
import type { MeasureChildItem, MeasureModel, MeasuringParty } from './records'

// The phone and the sample server share this module, so it must not import code that only one of them can run.

export const MEASURING_PARTY_IDS = [1, 2, 3] as const

const PARTY_BY_ORG_TYPE: Readonly<Record<number, MeasuringParty>> = { 1: 1, 5: 1, 4: 2, 3: 3 }

/** The party for which the people of an organisation measure; 0 if they don't measure. */
export const measuringPartyOf = (OrgType: number | undefined): MeasuringParty | 0 =>
  PARTY_BY_ORG_TYPE[OrgType ?? 0] ?? 0

/** Identifies what was measured. The server has one record for each party, item and place. */
export const measuredSubjectOf = (model: Partial<MeasureModel>) =>
  [model.BuildingID, model.BuildingUnitID, model.FloorID, model.RoomID, model.MeasureItemID, model.CheckObj].join(' ')

export const MEASURED_BY_FLOOR = 1
export const MEASURED_BY_ROOM = 2

/** Value of `MeasurementMethod`: a point needs the value of only one child item. */
export const ONE_VALUE_PER_POINT = 2

export interface PointCounts {
  Total: number
  Burst: number
}

/** The share within tolerance, from 0 to 1; null if nothing was measured. */
export const passRate = ({ Total, Burst }: PointCounts): number | null => (Total ? (Total - Burst) / Total : null)

/** The pass rate of all points together: a room with three times as many points weighs three times as much. */
export const pooledPassRate = (rows: readonly PointCounts[]): number | null =>
  passRate({
    Total: rows.reduce((sum, { Total }) => sum + Number(Total), 0),
    Burst: rows.reduce((sum, { Burst }) => sum + Number(Burst), 0),
  })

/** The rate in percent, such as "64.60". Rounds halves up, even if the binary fraction lies slightly below a half. */
export const rateText = (rate: number): string => (Math.round(Number((rate * 10_000).toPrecision(12))) / 100).toFixed(2)

/** Pass rate in a summary table: a text such as "64.60", or false if nothing was measured. */
export type PassRateText = string | false

/** Formats the rate of a record, from 0 to 1, also if the server sends it as text. False if it is missing. */
export const passRateTextOfRecord = (rate: number | string | null | undefined): PassRateText =>
  rate !== undefined && rate !== null && rate !== '' && rateText(Number(rate))

export const pooledPassRateText = (rows: readonly PointCounts[]): PassRateText => {
  const rate = pooledPassRate(rows)
  return rate !== null && rateText(rate)
}

/** 5 percentage points, in hundredths: with fractions, 64.6 - 59.6 would be slightly less than 5. */
const SUSPICIOUS_SPREAD = 500

/** Whether the parties' rates differ so much that one must be wrong. False unless all three have measured. */
export function arePassRatesTooFarApart(rates: readonly PassRateText[]): boolean {
  if (rates.length < MEASURING_PARTY_IDS.length || rates.includes(false)) return false
  const values = rates.map((rate) => Math.round(Number(rate) * 100))
  return Math.max(...values) - Math.min(...values) >= SUSPICIOUS_SPREAD
}

/** The records of a unit; if it has none, the records for the whole building. */
export function recordsOfUnitOrBuilding<Row extends { BuildingUnitID: string }>(
  rows: readonly Row[],
  unit: string,
): Row[] {
  const own = rows.filter(({ BuildingUnitID }) => BuildingUnitID === unit)
  return own.length ? own : rows.filter(({ BuildingUnitID }) => BuildingUnitID === NO_ID)
}

type Limits = Pick<MeasureChildItem, 'LowerLimit' | 'UpperLimit'>

export const isOutOfTolerance = (value: number, { LowerLimit, UpperLimit }: Limits) =>
  value < Number(LowerLimit) || value > Number(UpperLimit)
