import { distinct, groupBy } from '@/utils'
import { sumCounts } from '@/utils/numbers'
import type { PlanPlace } from '@/utils/planPlaces'
import { isSameContent } from '@/utils/threeWay'
import type {
  LocalMeasure,
  LocalPointsDetail,
  MeasureChildItem,
  MeasureDetail,
  MeasureItem,
  MeasureModel,
  MeasureRecord,
} from './records'
import { type PointCounts, isOutOfTolerance, ONE_VALUE_PER_POINT, passRate } from './rules'
import { MISSION_STATUS } from '@/sync/missionStatus'

export type KeypadKey = number | 'delete' | 'clear' | '-' | '.' | 'done'

/** A measured value as text or number; "" if there is none. */
export type EnteredPointValue = string | number

/** Returns the new value after a key of the keypad was pressed. */
export function valueAfterKeypadKey(value: EnteredPointValue, key: KeypadKey): EnteredPointValue {
  const text = String(value)
  const isNothing = Number(text) === 0
  switch (key) {
    case 'clear':
      return ''
    case 'delete': {
      const rest = text.slice(0, -1)
      // "12." stays a text: as a number it would lose its point, and the next digit 7 would make it 127.
      return rest.includes('.') && !Number.isNaN(Number(rest)) ? rest : Number(rest) || 0
    }
    case 'done':
      return text && Number(text)
    case '-':
      return isNothing || text.includes('-') ? value : `-${text}`
    case '.':
      return text.includes('.') ? value : `${isNothing ? 0 : text}.`
    default:
      return isNothing && !text.includes('.') ? String(key) : text + String(key)
  }
}

/** The value of one child item at one point. */
export interface PointValue extends MeasureChildItem {
  num: EnteredPointValue
  /** Out of tolerance. */
  isBurst?: boolean
}

export const MEASURED_POINT_STATUS = { BEGUN: 0, GOOD: 1, BURST: 2 } as const

export interface MeasuredPoint extends PlanPlace {
  Status: (typeof MEASURED_POINT_STATUS)[keyof typeof MEASURED_POINT_STATUS]
  list: PointValue[]
}

export const hasPointValue = ({ num }: Pick<PointValue, 'num'>) => num !== '' && num !== null

function judged(place: PlanPlace, values: readonly PointValue[]): MeasuredPoint {
  const list = values.map((value) => ({
    ...value,
    isBurst: hasPointValue(value) && isOutOfTolerance(Number(value.num), value),
  }))
  const Status = list.some(({ isBurst }) => isBurst) ? MEASURED_POINT_STATUS.BURST : MEASURED_POINT_STATUS.GOOD
  return { left: place.left, top: place.top, Status, list }
}

/** Returns true if the point has the values that it needs: one with the method `ONE_VALUE_PER_POINT`, otherwise all. */
export const isPointComplete = (values: readonly PointValue[], method: number | null | undefined) =>
  method === ONE_VALUE_PER_POINT ? values.some(hasPointValue) : values.every(hasPointValue)

/** Creates a point from its place and values; null while required values are missing. */
export const createCompletePoint = (
  place: PlanPlace,
  values: readonly PointValue[],
  method: number | null | undefined,
) => (isPointComplete(values, method) ? judged(place, values) : null)

/** Counts the values at the points, and how many of them are out of tolerance. */
export function countPointValues(
  points: readonly MeasuredPoint[],
  isIncluded: (value: PointValue) => boolean = () => true,
): PointCounts {
  const values = points.flatMap(({ list }) => list).filter((value) => hasPointValue(value) && isIncluded(value))
  return { Total: values.length, Burst: values.filter(({ isBurst }) => isBurst).length }
}

/** One value in the text `PointsJson` of a child item. */
export interface StoredPointValue extends PlanPlace {
  num: EnteredPointValue
  MeasureChildItemID: string
  Status: number
}

/** An earlier value of a point. By these values a merge finds out which points the user has changed or deleted. */
export interface SeenPointValue extends StoredPointValue {
  /** True if the server had this value. Otherwise the user's phone has sent it, or still has to. */
  isStored?: true
}

export const markPointValueAsStored = (value: StoredPointValue): SeenPointValue => ({ ...value, isStored: true })

/**
 * Combines values of several child items into points, by their place on the plan. If a child item has two values at one
 * point, the first one counts.
 */
export function combineValuesIntoPoints(
  stored: readonly StoredPointValue[],
  items: readonly MeasureChildItem[],
): MeasuredPoint[] {
  const itemsById = new Map(items.map((item) => [item.MeasureChildItemID, item]))
  const places = groupBy(
    stored.filter(({ MeasureChildItemID: id }) => itemsById.has(id)),
    ({ left, top }) => `${left} ${top}`,
  )
  return [...places.values()].map((values) =>
    judged(
      values[0]!,
      distinct(values, 'MeasureChildItemID').map(({ num, MeasureChildItemID }) => ({
        ...itemsById.get(MeasureChildItemID)!,
        num,
      })),
    ),
  )
}

/** The floor or room that is measured. */
export interface MeasuredFloorOrRoom {
  BuildingID: string
  BuildingName: string
  BuildingUnitID: string
  UnitName?: string | null
  FloorID: string
  FloorName: string
  RoomID: string
  RoomName: string | null
  ProjectPicID?: string | null
  FloorImg?: string | null
}

/** Ids and values that the server and the phone already have for a measurement. */
export interface KnownMeasurement {
  MeasureID: string | null
  /** `MeasureDetailID` by the id of the sub-item. */
  detailIds: ReadonlyMap<string, string>
  /** Ids of the server's rows of points, by the id of the child item. */
  pointIds: ReadonlyMap<string, string | null>
  /** The `saveLocalTime` of each row of points, by the id of its child item. Includes rows that aren't saved yet. */
  draftKeys: ReadonlyMap<string, string | number>
  /** Values from the server that the author has seen, and his own earlier values, which may not have arrived yet. */
  seen: readonly SeenPointValue[]
}

/** A measurement on a plan, with all that is needed to store or send it. */
export interface PlanMeasurement {
  part: MeasuredFloorOrRoom
  project: { ProID: string; ProName: string }
  party: MeasureModel['CheckObj']
  item: Pick<MeasureItem, 'MeasureItemID' | 'MeasureItemName'>
  subItems: readonly Pick<MeasureItem, 'MeasureItemID' | 'MeasureItemName'>[]
  childItems: readonly MeasureChildItem[]
  points: readonly MeasuredPoint[]
  known: KnownMeasurement
}

/** Joins two measurements of the same item and plan that have different sub-items. */
export const joinPlanMeasurements = (one: PlanMeasurement, other: PlanMeasurement): PlanMeasurement => ({
  ...one,
  subItems: [...one.subItems, ...other.subItems],
  childItems: [...one.childItems, ...other.childItems],
  points: [...one.points, ...other.points],
  known: {
    ...one.known,
    pointIds: new Map([...one.known.pointIds, ...other.known.pointIds]),
    draftKeys: new Map([...one.known.draftKeys, ...other.known.draftKeys]),
    seen: [...one.known.seen, ...other.known.seen],
  },
})

function valuesOf(points: readonly MeasuredPoint[], id: string): StoredPointValue[] {
  return points.flatMap(({ left, top, Status, list }) =>
    list
      .filter((value) => value.MeasureChildItemID === id)
      .map(({ num }) => ({ num, MeasureChildItemID: id, left, top, Status })),
  )
}

const sumOf = (values: readonly StoredPointValue[]) =>
  values.filter(hasPointValue).reduce((sum, { num }) => sum + Number(num), 0)

/** The fields of a stored row that depend on the points: the values of one child item, their counts and average. */
function pointFieldsOf(points: readonly MeasuredPoint[], id: string) {
  const values = valuesOf(points, id)
  const counts = countPointValues(points, (value) => value.MeasureChildItemID === id)
  return { PointsJson: JSON.stringify(values), ...counts, Average: counts.Total ? sumOf(values) / counts.Total : null }
}

/** Turns the points into rows to store or send, one row for each child item. */
export function createPointRows({ part, project, childItems, points, known }: PlanMeasurement): LocalPointsDetail[] {
  const { BuildingID, BuildingUnitID, FloorID, FloorName, RoomID, RoomName } = part
  return childItems.map((childItem) => {
    const { MeasureItemID, MeasureItemName, MeasureChildItemID, MeasureChildItemName } = childItem
    const seen = known.seen.filter((value) => value.MeasureChildItemID === MeasureChildItemID)
    return {
      ID: known.pointIds.get(MeasureChildItemID) ?? null,
      MeasureID: known.MeasureID,
      MeasureItemID,
      MeasureItemName,
      MeasureChildItemID,
      MeasureChildItemName,
      ...pointFieldsOf(points, MeasureChildItemID),
      ProjectID: project.ProID,
      BuildingID,
      BuildingUnitID,
      FloorID,
      FloorName,
      RoomID,
      RoomName,
      missionStatus: MISSION_STATUS.DRAFT,
      saveLocalTime: known.draftKeys.get(MeasureChildItemID)!,
      seen: JSON.stringify(seen),
      childItem,
    }
  })
}

/** Removes the fields that are not sent. */
export const withoutLocalPointFields = (row: LocalPointsDetail): LocalPointsDetail => ({
  ...row,
  seen: undefined,
  childItem: undefined,
})

function countsOf(points: readonly MeasuredPoint[], id: string) {
  const counts = countPointValues(points, (value) => value.MeasureItemID === id)
  return { ...counts, PassRate: passRate(counts) }
}

function detailsOf({ subItems, points, known: { MeasureID, detailIds } }: PlanMeasurement): MeasureDetail[] {
  return subItems.map(({ MeasureItemID, MeasureItemName }) => {
    const MeasureDetailID = detailIds.get(MeasureItemID)
    return {
      ...(MeasureID && { MeasureID }),
      ...(MeasureDetailID && { MeasureDetailID }),
      MeasureItemID,
      MeasureItemName,
      ...countsOf(points, MeasureItemID),
    }
  })
}

export function meanRate(details: readonly MeasureDetail[]): number | null {
  const rates = details.flatMap(({ PassRate }) => PassRate ?? [])
  return rates.length && rates.length === details.length
    ? rates.reduce((sum, rate) => sum + rate, 0) / rates.length
    : null
}

export interface PlanMeasureRecord extends LocalMeasure {
  MeasurePointsDetailList: LocalPointsDetail[]
}

/** Creates the record to send, with its points. `saveLocalTime` becomes its key. */
export function createPlanMeasureRecord(measurement: PlanMeasurement, saveLocalTime: number): PlanMeasureRecord {
  const { part, project, party: CheckObj, item, known } = measurement
  const { BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName, RoomID, RoomName } = part
  const MeasureDetailList = detailsOf(measurement)
  const MeasurePointsDetailList = createPointRows(measurement).map((row): LocalPointsDetail => ({
    ...row,
    missionStatus: MISSION_STATUS.WAITING,
    mainID: saveLocalTime,
  }))
  return {
    MeasureModel: {
      MeasureID: known.MeasureID,
      ProID: project.ProID,
      ProName: project.ProName,
      BuildingID,
      BuildingName,
      BuildingUnitID,
      BuildingUnitName: UnitName,
      FloorID,
      FloorName,
      RoomID,
      RoomName,
      MeasureItemID: item.MeasureItemID,
      MeasureItemName: item.MeasureItemName,
      CheckObj,
      PassRate: meanRate(MeasureDetailList),
    },
    MeasureDetailList,
    ImgFileList: [],
    onlineImg: [],
    MeasurePointsDetailList,
    missionStatus: MISSION_STATUS.WAITING,
    saveLocalTime,
  }
}

/** The counts and points of a stored record, as far as they are known. */
export type StoredCounts = Partial<Pick<MeasureRecord, 'MeasureDetailList' | 'MeasurePointsDetailList'>>

/**
 * Whether a user has typed in the stored counts of a sub-item. They then differ from its stored points: there are none,
 * or the server has kept older ones.
 */
export function hasTypedCounts(
  { MeasureDetailList: counts, MeasurePointsDetailList: points }: StoredCounts,
  MeasureItemID: string,
): boolean {
  const sumOf = (rows: readonly (PointCounts & { MeasureItemID: string })[] | null | undefined) => {
    const own = (rows ?? []).filter((row) => row.MeasureItemID === MeasureItemID)
    return { Total: sumCounts(...own.map(({ Total }) => Total)), Burst: sumCounts(...own.map(({ Burst }) => Burst)) }
  }
  const counted = sumOf(counts)
  return counted.Total > 0 && !isSameContent(counted, sumOf(points))
}

/** Replaces the points of a record, and updates its counts and pass rates. */
export function replaceMeasuredPoints<Measured extends LocalMeasure>(
  record: Measured,
  points: readonly MeasuredPoint[],
): Measured {
  const MeasureDetailList = record.MeasureDetailList.map((row) => ({ ...row, ...countsOf(points, row.MeasureItemID) }))
  return {
    ...record,
    MeasureModel: { ...record.MeasureModel, PassRate: meanRate(MeasureDetailList) },
    MeasureDetailList,
    MeasurePointsDetailList: record.MeasurePointsDetailList?.map((row) => ({
      ...row,
      ...pointFieldsOf(points, row.MeasureChildItemID),
    })),
  }
}
