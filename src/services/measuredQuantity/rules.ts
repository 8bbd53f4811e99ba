import { NO_ID } from '../../utils/noId'
import type { MeasureChildItem, Party } from './records'

/** What the phone and the sample server both go by: nothing here may need either of them. */

export const PARTIES = [1, 2, 3] as const

const partyOfOrganisation: Readonly<Record<number, Party>> = { 1: 1, 5: 1, 4: 2, 3: 3 }

/** For whom the people of an organisation measure; 0 for those who don't. */
export const partyOf = (OrgType: number | undefined): Party | 0 => partyOfOrganisation[OrgType ?? 0] ?? 0

export const BY_FLOOR = 1
export const BY_ROOM = 2

/** With this `MeasurementMethod` each point has the value of one child item. */
export const ONE_VALUE = 2

export interface Counts {
  Total: number
  Burst: number
}

/** From 0 to 1; null where nothing was measured. */
export const passRate = ({ Total, Burst }: Counts): number | null => (Total ? (Total - Burst) / Total : null)

/** Points count, not records: a room with three times as many of them weighs three times as much. */
export const pooledRate = (rows: readonly Counts[]): number | null =>
  passRate({
    Total: rows.reduce((sum, { Total }) => sum + Number(Total), 0),
    Burst: rows.reduce((sum, { Burst }) => sum + Number(Burst), 0),
  })

/** "64.60"; halves go up, also where the computer's fraction lies a little below. */
export const rateText = (rate: number): string => (Math.round(Number((rate * 10_000).toPrecision(12))) / 100).toFixed(2)

/** What a cell of the summaries shows: a text of `rateText`, or nothing. */
export type Rate = string | false

/** Of a rate as a record has it: there may be none, and some servers send numbers as text. */
export const givenRate = (rate: number | string | null | undefined): Rate =>
  rate !== undefined && rate !== null && rate !== '' && rateText(Number(rate))

export const rateOf = (rows: readonly Counts[]): Rate => {
  const rate = pooledRate(rows)
  return rate !== null && rateText(rate)
}

/** In hundredths of a percent, since fractions don't add up: 64.6 - 59.6 is less than 5. */
const SPREAD = 500

/** Whether the parties' results lie too far apart to be right; it takes all three. */
export function isSpread(rates: readonly Rate[]): boolean {
  if (rates.length < PARTIES.length || rates.includes(false)) return false
  const values = rates.map((rate) => Math.round(Number(rate) * 100))
  return Math.max(...values) - Math.min(...values) >= SPREAD
}

/** The records that hold for a unit: its own, else those of the whole building; never another unit's. */
export function heldBy<Row extends { BuildingUnitID: string }>(rows: readonly Row[], unit: string): Row[] {
  const own = rows.filter(({ BuildingUnitID }) => BuildingUnitID === unit)
  return own.length ? own : rows.filter(({ BuildingUnitID }) => BuildingUnitID === NO_ID)
}

type Limits = Pick<MeasureChildItem, 'LowerLimit' | 'UpperLimit'>

export const isOutOfTolerance = (value: number, { LowerLimit, UpperLimit }: Limits) =>
  value < Number(LowerLimit) || value > Number(UpperLimit)
