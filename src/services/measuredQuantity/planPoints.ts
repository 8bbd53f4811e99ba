import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import { byTime, distinct, Utils } from '@/utils'
import { inOneForm } from '@/utils/oneForm'
import type { PlanPlace } from '@/utils/planPlaces'
import { newSaveTime } from '@/utils/saveTime'
import { UserError } from '@/utils/userError'
import {
  draftRows,
  type Known,
  type MeasuredPart,
  type MeasuredPoint,
  type PlanMeasurement,
  type PlanRecord,
  pointsOf,
  type SeenValue,
  storedValue,
  type StoredValue,
} from './points'
import type {
  LocalMeasure,
  LocalPointsDetail,
  MeasureChildItem,
  MeasureItem,
  MeasurePointsDetail,
  Party,
  PlannedPoints,
} from './records'
import { type StoredDetail, type StoredModel, type StoredPoints, TABLES } from './tables'

/** Returns no rows after a failure, so that the plan still opens with everything else. */
async function read<Row>(table: string, condition: object): Promise<Row[]> {
  // The database rejects a condition with an empty list.
  if (Object.values(condition).some((value) => Array.isArray(value) && !value.length)) return []
  return DBUtils.sql.select<Row>(table, condition).catch((error: unknown) => {
    Utils.showErrorTips(error, 'planPoints', table)
    return []
  })
}

export const readSubItems = async (ParentID: string) =>
  byTime(await read<MeasureItem>(TABLES.ITEMS, { ParentID, Level: 2 }))

export async function readChildItems(subItems: readonly string[]) {
  const rows = await read<MeasureChildItem>(TABLES.CHILD_ITEMS, { MeasureItemID: subItems })
  const placeOf = ({ MeasureItemID }: MeasureChildItem) => subItems.indexOf(MeasureItemID)
  return byTime(rows).sort((one, other) => placeOf(one) - placeOf(other))
}

async function readPlanned(
  ProjectPicID: string | null | undefined,
  CheckItemID: readonly string[],
): Promise<PlanPlace[]> {
  const rows = ProjectPicID ? await read<PlannedPoints>(TABLES.PLANNED_POINTS, { ProjectPicID, CheckItemID }) : []
  return rows
    .flatMap(({ PointsJson }) => listIn<{ x: number; y: number }>(PointsJson))
    .map(({ x, y }) => ({ left: x, top: y }))
}

function listIn<Item>(text: string | null): Item[] {
  try {
    return inOneForm((JSON.parse(text || '[]') ?? []) as Item[])
  } catch (error) {
    Utils.showErrorTips(error, 'planPoints')
    return []
  }
}

export const valuesIn = (rows: readonly Pick<MeasurePointsDetail, 'PointsJson'>[]) =>
  rows.flatMap(({ PointsJson }) => listIn<StoredValue>(PointsJson))

export const seenIn = (rows: readonly LocalPointsDetail[]): SeenValue[] =>
  valuesIn(rows.map(({ seen }) => ({ PointsJson: seen ?? '' })))

const idsBy = <Row extends object, Field extends keyof Row, ID extends keyof Row>(
  rows: readonly Row[],
  field: Field,
  id: ID,
) => new Map(rows.map((row) => [row[field], row[id]]))

export interface PlanSelection {
  part: MeasuredPart
  party: Party
  /** Id of the measure item. */
  item: string
  subItems: readonly string[]
}

const placeOf = ({ BuildingID, BuildingUnitID, FloorID, RoomID }: MeasuredPart) => ({
  BuildingID,
  BuildingUnitID,
  FloorID,
  RoomID,
})

/** Drafts and waiting points of a floor or room. Leaves out waiting points whose record was deleted on this phone. */
async function readUnsent({ part }: PlanSelection) {
  const rows = await read<LocalPointsDetail>(TABLES.LOCAL_POINTS, placeOf(part))
  const owners = distinct(rows.flatMap(({ mainID }) => mainID ?? []))
  const waiting = new Set(
    (await read<LocalMeasure>(TABLES.LOCAL, { saveLocalTime: owners })).map(({ saveLocalTime }) => saveLocalTime),
  )
  return rows.filter(({ missionStatus, mainID }) => !missionStatus || waiting.has(mainID!))
}

async function readRecord({ part, party, item, subItems }: PlanSelection, MeasureID: string | null) {
  const [record] = await read<StoredModel>(TABLES.MODELS, { ...placeOf(part), MeasureItemID: item, CheckObj: party })
  const id = record?.MeasureID ?? MeasureID
  const [details, stored] =
    id === null
      ? [[], []]
      : await Promise.all([
          read<StoredDetail>(TABLES.DETAILS, { MeasureID: id }),
          read<StoredPoints>(TABLES.POINTS, { MeasureID: id, MeasureItemID: subItems }),
        ])
  const ids = {
    MeasureID: id,
    detailIds: idsBy(details, 'MeasureItemID', 'MeasureDetailID'),
    pointIds: idsBy(stored, 'MeasureChildItemID', 'ID'),
  }
  return { ids, stored }
}

export interface PlanContents {
  childItems: MeasureChildItem[]
  /** Places on the plan where measuring is planned. */
  planned: PlanPlace[]
  points: MeasuredPoint[]
  /** The drafts and the waiting points of this floor or room, for all sub-items. */
  unsent: readonly LocalPointsDetail[]
  known: Known
}

/** Whether earlier points of these sub-items wait to be sent. New points must then wait, too, to arrive after them. */
export const hasWaiting = (unsent: readonly LocalPointsDetail[], subItems: readonly string[]) =>
  unsent.some(({ missionStatus, MeasureItemID }) => missionStatus && subItems.includes(MeasureItemID))

export const mustWait = async (selection: PlanSelection) => hasWaiting(await readUnsent(selection), selection.subItems)

/** Reads the points of some sub-items on a plan: the drafts, and the phone's copy of the party's record. */
export async function readPlan(selection: PlanSelection, MeasureID: string | null): Promise<PlanContents> {
  const { part, subItems } = selection
  const [childItems, planned, unsent, { ids, stored }] = await Promise.all([
    readChildItems(subItems),
    readPlanned(part.ProjectPicID, subItems),
    readUnsent(selection),
    readRecord(selection, MeasureID),
  ])
  const drafts = unsent.filter(({ missionStatus, MeasureItemID }) => !missionStatus && subItems.includes(MeasureItemID))
  // Waiting points count as known: the next saving replaces them, even if they have reached the server by then.
  const waiting = unsent.filter((row) => hasWaiting([row], subItems))
  // A draft row replaces its copy from the server: otherwise points that the user has deleted would come back.
  const replaced = new Set(drafts.map(({ ID }) => ID))
  const shown = stored.filter(({ ID }) => !replaced.has(ID))
  const values = valuesIn([...drafts, ...shown])
  const seen = [...seenIn(drafts), ...valuesIn(waiting), ...valuesIn(shown).map(storedValue)]
  const keys = idsBy(drafts, 'MeasureChildItemID', 'saveLocalTime')
  const draftKeys = new Map(childItems.map(({ MeasureChildItemID: id }) => [id, keys.get(id) ?? newSaveTime()]))
  return { childItems, planned, points: pointsOf(values, childItems), unsent, known: { ...ids, draftKeys, seen } }
}

/** The ids that the server has given to a record that was just sent, and to its rows. */
export const readIds = async (selection: PlanSelection, MeasureID: string | null) =>
  (await readRecord(selection, MeasureID)).ids

export const keepPoints = (measurement: PlanMeasurement) =>
  DBUtils.saveRecords(TABLES.LOCAL_POINTS, 'saveLocalTime', draftRows(measurement))

export const forgetDrafts = ({ MeasurePointsDetailList: rows }: PlanRecord) =>
  DBUtils.sql.delete(TABLES.LOCAL_POINTS, { saveLocalTime: rows.map(({ saveLocalTime }) => saveLocalTime) })

/** Saves the record and its points for the next synchronisation. If one of them can't be saved, neither is. */
export const queueMeasurement = (record: PlanRecord) =>
  within(undefined, async (transaction) => {
    await DBUtils.saveRecords(TABLES.LOCAL, 'saveLocalTime', record, transaction).catch((cause: unknown) => {
      throw new UserError('已保存为待上传失败', { cause })
    })
    await DBUtils.saveRecords(TABLES.LOCAL_POINTS, 'saveLocalTime', record.MeasurePointsDetailList, transaction)
  })
