import { DBUtils } from '@/db'
import { runInTransaction } from '@/db/connection'
import { sortedBy, sortedByCreateTime, distinct, logAndReturn, logHandledError } from '@/utils'
import { normalizeServerValues } from '@/utils/oneForm'
import type { PlanPlace } from '@/utils/planPlaces'
import { newSaveLocalTime } from '@/utils/saveTime'
import { UserError } from '@/utils/userError'
import { readStoredPoints } from './copies'
import {
  createPointRows,
  type KnownMeasurement,
  type MeasuredFloorOrRoom,
  type MeasuredPoint,
  type PlanMeasurement,
  type PlanMeasureRecord,
  combineValuesIntoPoints,
  type SeenPointValue,
  markPointValueAsStored,
  type StoredCounts,
  type StoredPointValue,
} from './points'
import type {
  LocalMeasure,
  LocalPointsDetail,
  MeasureChildItem,
  MeasureItem,
  MeasurePointsDetail,
  MeasuringParty,
  PlannedPoints,
} from './records'
import { type StoredDetail, type StoredModel, MEASURE_TABLES } from './tables'

/** Returns no rows after a failure, so that the page still opens with everything else. */
async function read<Row>(table: string, condition: object): Promise<Row[]> {
  // The database rejects a condition with an empty list.
  if (Object.values(condition).some((value) => Array.isArray(value) && !value.length)) return []
  return DBUtils.sql.select<Row>(table, condition).catch((error: unknown) => {
    logHandledError(error, 'planPoints', table)
    return []
  })
}

export const readMeasureSubItems = async (ParentID: string) =>
  sortedByCreateTime(await read<MeasureItem>(MEASURE_TABLES.ITEMS, { ParentID, Level: 2 }))

export async function readMeasureChildItems(subItems: readonly string[]) {
  const rows = await read<MeasureChildItem>(MEASURE_TABLES.CHILD_ITEMS, { MeasureItemID: subItems })
  const placeOf = ({ MeasureItemID }: MeasureChildItem) => subItems.indexOf(MeasureItemID)
  return sortedByCreateTime(rows).sort((one, other) => placeOf(one) - placeOf(other))
}

async function readPlanned(
  ProjectPicID: string | null | undefined,
  CheckItemID: readonly string[],
): Promise<PlanPlace[]> {
  const rows = ProjectPicID
    ? await read<PlannedPoints>(MEASURE_TABLES.PLANNED_POINTS, { ProjectPicID, CheckItemID })
    : []
  return rows
    .flatMap(({ PointsJson }) => listIn<{ x: number; y: number }>(PointsJson))
    .map(({ x, y }) => ({ left: x, top: y }))
}

function listIn<Item>(text: string | null): Item[] {
  try {
    return normalizeServerValues((JSON.parse(text || '[]') ?? []) as Item[])
  } catch (error) {
    logHandledError(error, 'planPoints')
    return []
  }
}

export const parsePointValues = (rows: readonly Pick<MeasurePointsDetail, 'PointsJson'>[]) =>
  rows.flatMap(({ PointsJson }) => listIn<StoredPointValue>(PointsJson))

export const parseSeenPointValues = (rows: readonly LocalPointsDetail[]): SeenPointValue[] =>
  parsePointValues(rows.map(({ seen }) => ({ PointsJson: seen ?? '' })))

const idsBy = <Row extends object, Field extends keyof Row, ID extends keyof Row>(
  rows: readonly Row[],
  field: Field,
  id: ID,
) => new Map(rows.map((row) => [row[field], row[id]]))

export interface PlanSelection {
  part: MeasuredFloorOrRoom
  party: MeasuringParty
  /** Id of the measure item. */
  measureItemId: string
  subItems: readonly string[]
}

const placeOf = ({ BuildingID, BuildingUnitID, FloorID, RoomID }: MeasuredFloorOrRoom) => ({
  BuildingID,
  BuildingUnitID,
  FloorID,
  RoomID,
})

/** Drafts and waiting points of a floor or room. Leaves out waiting points whose record was deleted on this phone. */
async function readUnsent({ part }: PlanSelection) {
  const rows = await read<LocalPointsDetail>(MEASURE_TABLES.LOCAL_POINTS, placeOf(part))
  const owners = distinct(rows.flatMap(({ mainID }) => mainID ?? []))
  const waiting = new Set(
    (await read<LocalMeasure>(MEASURE_TABLES.LOCAL, { saveLocalTime: owners })).map(
      ({ saveLocalTime }) => saveLocalTime,
    ),
  )
  return rows.filter(({ missionStatus, mainID }) => !missionStatus || waiting.has(mainID!))
}

async function readRecord({ part, party, measureItemId, subItems }: PlanSelection, MeasureID: string | null) {
  const measured = { ...placeOf(part), MeasureItemID: measureItemId, CheckObj: party }
  const [record] = await read<StoredModel>(MEASURE_TABLES.MODELS, measured)
  const id = record?.MeasureID ?? MeasureID
  const [details, points] =
    id === null
      ? [[], []]
      : await Promise.all([
          read<StoredDetail>(MEASURE_TABLES.DETAILS, { MeasureID: id }),
          readStoredPoints({ ...measured, MeasureID: id }).catch(logAndReturn('planPoints', [])),
        ])
  const stored = points.filter(({ MeasureItemID }) => subItems.includes(MeasureItemID))
  const ids = {
    MeasureID: id,
    detailIds: idsBy(details, 'MeasureItemID', 'MeasureDetailID'),
    pointIds: idsBy(stored, 'MeasureChildItemID', 'ID'),
  }
  return { ids, details, stored }
}

/**
 * Reads the counts and points of the party's record as the phone knows them. Leaves out the counts that points which
 * wait to be sent will replace.
 */
export async function readStoredCounts(selection: PlanSelection): Promise<StoredCounts> {
  const [{ details, stored }, unsent] = await Promise.all([readRecord(selection, null), readUnsent(selection)])
  const replaced = new Set(unsent.flatMap((row) => (row.missionStatus && row.Total ? row.MeasureItemID : [])))
  return {
    MeasureDetailList: details.filter(({ MeasureItemID }) => !replaced.has(MeasureItemID)),
    MeasurePointsDetailList: stored,
  }
}

export interface MeasurePlanContents {
  childItems: MeasureChildItem[]
  /** Places on the plan where measuring is planned. */
  planned: PlanPlace[]
  points: MeasuredPoint[]
  /** The drafts and the waiting points of this floor or room, for all sub-items. */
  unsent: readonly LocalPointsDetail[]
  known: KnownMeasurement
}

/** Whether earlier points of these sub-items wait to be sent. New points must then wait, too, to arrive after them. */
export const hasMeasuredPointsToSend = (unsent: readonly LocalPointsDetail[], subItems: readonly string[]) =>
  unsent.some(({ missionStatus, MeasureItemID }) => missionStatus && subItems.includes(MeasureItemID))

export const mustQueueMeasuredPoints = async (selection: PlanSelection) =>
  hasMeasuredPointsToSend(await readUnsent(selection), selection.subItems)

/** Reads the points of some sub-items on a plan: drafts, waiting points, and the phone's copy of the party's record. */
export async function readMeasurePlan(
  selection: PlanSelection,
  MeasureID: string | null,
): Promise<MeasurePlanContents> {
  const { part, subItems } = selection
  const [childItems, planned, unsent, { ids, stored }] = await Promise.all([
    readMeasureChildItems(subItems),
    readPlanned(part.ProjectPicID, subItems),
    readUnsent(selection),
    readRecord(selection, MeasureID),
  ])
  const drafts = unsent.filter(({ missionStatus, MeasureItemID }) => !missionStatus && subItems.includes(MeasureItemID))
  // Points that wait to be sent. The next save must replace them, even if they have reached the server by then.
  const waiting = unsent.filter((row) => hasMeasuredPointsToSend([row], subItems))
  // The newest row of a child item replaces the older ones, and its copy from the server: otherwise points that the user
  // has deleted would come back.
  const newestUnsent = distinct(
    [...drafts, ...sortedBy(waiting, ({ mainID }) => -Number(mainID))],
    'MeasureChildItemID',
  )
  const replaced = new Set(newestUnsent.map(({ MeasureChildItemID }) => MeasureChildItemID))
  const shown = stored.filter(({ MeasureChildItemID }) => !replaced.has(MeasureChildItemID))
  const values = parsePointValues([...newestUnsent, ...shown])
  const seen = [
    ...parseSeenPointValues(newestUnsent),
    ...parsePointValues(waiting),
    ...parsePointValues(shown).map(markPointValueAsStored),
  ]
  const keys = idsBy(drafts, 'MeasureChildItemID', 'saveLocalTime')
  const draftKeys = new Map(childItems.map(({ MeasureChildItemID: id }) => [id, keys.get(id) ?? newSaveLocalTime()]))
  return {
    childItems,
    planned,
    points: combineValuesIntoPoints(values, childItems),
    unsent,
    known: { ...ids, draftKeys, seen },
  }
}

/** Reads the server's ids of a sent record and of its rows from the phone's copy. */
export const readMeasureServerIds = async (selection: PlanSelection, MeasureID: string | null) =>
  (await readRecord(selection, MeasureID)).ids

export const saveMeasuredPointDrafts = (measurement: PlanMeasurement) =>
  DBUtils.saveRecords(MEASURE_TABLES.LOCAL_POINTS, 'saveLocalTime', createPointRows(measurement))

export const deleteMeasuredPointDrafts = ({ known }: Pick<PlanMeasurement, 'known'>) =>
  DBUtils.sql.delete(MEASURE_TABLES.LOCAL_POINTS, { saveLocalTime: [...known.draftKeys.values()] })

/** Saves the record and its points for the next synchronisation. If one of them can't be saved, neither is. */
export const queueMeasurement = (record: PlanMeasureRecord) =>
  runInTransaction(undefined, async (transaction) => {
    await DBUtils.saveRecords(MEASURE_TABLES.LOCAL, 'saveLocalTime', record, transaction).catch((cause: unknown) => {
      throw new UserError('已保存为待上传失败', { cause })
    })
    await DBUtils.saveRecords(MEASURE_TABLES.LOCAL_POINTS, 'saveLocalTime', record.MeasurePointsDetailList, transaction)
  })
