import { randomUUID } from 'node:crypto'
import type {
  LocalMeasure,
  MeasureDetail,
  MeasureImage,
  MeasureModel,
  MeasurePointsDetail,
  MeasureRecord,
} from '../../src/services/measuredQuantity/records'
import { measuringPartyOf, passRate, pooledPassRate } from '../../src/services/measuredQuantity/rules'
import { groupBy } from '../../src/utils/lists'
import { throwRefusal, type SignedCall, timeWithSlashes } from '../action'
import { pickFields } from '../company/lists'
import { performOnce, createCallForRequestPart } from '../company/receipts'
import { buildings, NO_ID } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'

type StoredModel = MeasureModel & { MeasureID: string; CreateTime: string; UpdateTime: string }
export type StoredMeasureDetail = MeasureDetail & { MeasureID: string; MeasureDetailID: string }
export type StoredMeasuredPoints = MeasurePointsDetail & { ID: string; MeasureID: string }

export interface Measurement {
  MeasureID: string
  ProID: string
  MeasureModel: StoredModel
  MeasureDetailList: StoredMeasureDetail[]
  ImgFileList: MeasureImage[]
  /** Grows by 1 with every change. */
  version?: number
}

export const measurements = defineTable<Measurement>('measurement', 'MeasureID', { project: 'ProID' })
export const measuredPoints = defineTable<StoredMeasuredPoints>('measuredPoints', 'ID', { project: 'ProjectID' })

export type MeasurementRequest = Partial<Omit<LocalMeasure, 'MeasureModel' | 'ImgFileList'>> & {
  MeasureModel: Partial<MeasureModel> & { ProID: string }
  ImgFileList?: MeasureImage[] | null
}

const placeOf = ({ BuildingID, BuildingUnitID, FloorID, RoomID, MeasureItemID, CheckObj }: Partial<MeasureModel>) =>
  [BuildingID, BuildingUnitID || NO_ID, FloorID, RoomID || NO_ID, MeasureItemID, CheckObj].join(' ')

/** The stored record with the ID in `model`, or else the one for the same place, measured item and party. */
function recordOf({ store }: SignedCall, model: MeasurementRequest['MeasureModel']): Measurement | undefined {
  const known = store.table(measurements).where({ ProID: model.ProID })
  const place = placeOf(model)
  return (
    known.find(({ MeasureID }) => MeasureID === model.MeasureID) ??
    known.find(({ MeasureModel }) => placeOf(MeasureModel) === place)
  )
}

/**
 * Checks the fields of a record, and picks those that users may set. The party follows from the asker's organisation.
 */
function checkedModel({ store, asker }: SignedCall, { MeasureModel: model }: MeasurementRequest) {
  const party = measuringPartyOf(asker.organisation.OrgType) || throwRefusal('您不能填报实测实量')
  if (model.CheckObj && model.CheckObj !== party) throwRefusal('只能填报本单位的实测数据')
  if (store.table(buildings).get(model.BuildingID ?? '')?.ProjectID !== model.ProID)
    throwRefusal('实测部位不在此项目中')
  const said = pickFields(
    model,
    'MeasureID',
    'ProID',
    'ProName',
    'BuildingID',
    'BuildingName',
    'BuildingUnitName',
    'FloorID',
    'FloorName',
    'RoomName',
    'MeasureItemID',
    'MeasureItemName',
    'Description',
  )
  return {
    ...said,
    CheckObj: party,
    BuildingUnitID: model.BuildingUnitID || NO_ID,
    RoomID: model.RoomID || NO_ID,
  } as MeasureModel
}

function checkedDetail({ MeasureItemID, MeasureItemName, Total, Burst }: MeasureDetail) {
  const isCount = (value: number) => Number.isInteger(value) && value >= 0
  if (!isCount(Total) || !isCount(Burst)) throwRefusal('计算点数和爆点数必须是整数')
  if (Burst > Total) throwRefusal('爆点数不能超过计算点数')
  return { MeasureItemID, MeasureItemName, Total, Burst, PassRate: Total ? passRate({ Total, Burst }) : null }
}

/**
 * The stored rows, updated and extended by the rows that are sent. With `isWhole`, stored rows that aren't sent are
 * removed.
 */
function mergedDetails(
  known: readonly StoredMeasureDetail[],
  MeasureID: string,
  wanted: readonly MeasureDetail[],
  isWhole: boolean,
) {
  const named = new Map(wanted.map((row) => [row.MeasureItemID, checkedDetail(row)]))
  const kept = known.flatMap((row) => {
    const change = named.get(row.MeasureItemID)
    named.delete(row.MeasureItemID)
    return change ? { ...row, ...change } : isWhole ? [] : row
  })
  return [...kept, ...Array.from(named.values(), (row) => ({ ...row, MeasureID, MeasureDetailID: randomUUID() }))]
}

const pointsOf = (store: Store, MeasureID: string) => store.table(measuredPoints).where({ MeasureID })

const sumOf = (rows: readonly MeasurePointsDetail[], field: 'Total' | 'Burst') =>
  rows.reduce((sum, row) => sum + Number(row[field]), 0)

/**
 * Leaves out rows with neither points nor a pass rate. Keeps an empty row if points are stored for its sub-item: the
 * user has removed them.
 */
const withoutEmptyRows = (points: readonly StoredMeasuredPoints[], wanted: readonly MeasureDetail[]) =>
  wanted.filter(
    (row) =>
      row.Total ||
      row.PassRate !== null ||
      sumOf(
        points.filter(({ MeasureItemID }) => MeasureItemID === row.MeasureItemID),
        'Total',
      ),
  )

/** False for a record that was saved without points: nothing was measured there. */
export const hasMeasuredPoints = ({ MeasureDetailList }: Measurement) =>
  MeasureDetailList.some(({ Total }) => Total > 0)

/** The records with at least one measured point. */
export const findMeasurementsWithPoints = (store: Store) => store.table(measurements).all().filter(hasMeasuredPoints)

function savePoints({ store }: SignedCall, { MeasureID, ProID }: Measurement, wanted: readonly MeasurePointsDetail[]) {
  const known = new Map(pointsOf(store, MeasureID).map((row) => [row.MeasureChildItemID, row.ID]))
  for (const row of wanted) {
    store.table(measuredPoints).put({
      ID: known.get(row.MeasureChildItemID) ?? randomUUID(),
      MeasureID,
      ProjectID: ProID,
      ...pickFields(
        row,
        'MeasureItemID',
        'MeasureItemName',
        'MeasureChildItemID',
        'MeasureChildItemName',
        'PointsJson',
        'Total',
        'Burst',
        'Average',
        'BuildingID',
        'BuildingUnitID',
        'FloorID',
        'FloorName',
        'RoomID',
        'RoomName',
      ),
    })
  }
}

function save(call: SignedCall, wish: MeasurementRequest, isRefilled = Boolean(wish.MeasureModel.MeasureID)) {
  const { MeasureDetailList, ImgFileList, MeasurePointsDetailList } = wish
  const model = checkedModel(call, wish)
  const known = recordOf(call, model)
  if (known && known.MeasureModel.CheckObj !== model.CheckObj) throwRefusal('只能填报本单位的实测数据')
  const MeasureID = known?.MeasureID ?? randomUUID()
  const fromPlan = Boolean(MeasurePointsDetailList?.length)
  const isWhole = isRefilled && !fromPlan
  const wanted = withoutEmptyRows(pointsOf(call.store, MeasureID), MeasureDetailList ?? [])
  const details = mergedDetails(known?.MeasureDetailList ?? [], MeasureID, wanted, isWhole)
  const images = [...(isWhole ? [] : (known?.ImgFileList ?? [])), ...(ImgFileList ?? [])]
  const time = timeWithSlashes()
  const { account } = call.asker
  const version = (known?.version ?? 0) + 1
  const record = call.store.table(measurements).put({
    MeasureID,
    version,
    ProID: model.ProID,
    MeasureDetailList: details,
    ImgFileList: [...new Map(images.map((image) => [image.FileUrl, image])).values()],
    MeasureModel: {
      ...known?.MeasureModel,
      ...model,
      MeasureID,
      PassRate: pooledPassRate(details),
      Description: (isWhole ? model.Description : model.Description || known?.MeasureModel.Description) ?? '',
      CreaterID: known?.MeasureModel.CreaterID ?? account.ID,
      CreateTime: known?.MeasureModel.CreateTime ?? time,
      UpdateName: account.UserName,
      UpdateTime: time,
    },
  })
  savePoints(call, record, MeasurePointsDetailList ?? [])
  return { MeasureID, isNew: !known, version }
}

/**
 * Saves a measurement. Usually keeps stored sub-items that the request lacks. Removes them if the user has edited the
 * record by typing numbers, not by setting points on a plan.
 */
export function saveMeasurement(call: SignedCall, wish: MeasurementRequest, index = 0): string {
  const { MeasureModel } = wish
  return performOnce(
    createCallForRequestPart(call, wish, index),
    `measured ${MeasureModel.MeasureID ?? ''}`,
    () => save(call, wish),
    {
      correct({ MeasureID, isNew, version }) {
        // Only replaces the whole record if nobody has changed it since the first attempt.
        const isOwn = call.store.table(measurements).get(MeasureID)?.version === version
        const again = { ...wish, MeasureModel: { ...MeasureModel, MeasureID } }
        return { ...save(call, again, isOwn && (isNew || Boolean(MeasureModel.MeasureID))), isNew }
      },
    },
  ).MeasureID
}

/** The record with its rows, pictures and points, as phones get it. */
export function readMeasurementWithPoints({ store }: SignedCall, MeasureID: string): MeasureRecord {
  const known = store.table(measurements).get(MeasureID) ?? throwRefusal('该实测记录不存在')
  const { MeasureModel, MeasureDetailList, ImgFileList } = known
  return { MeasureModel, MeasureDetailList, ImgFileList, MeasurePointsDetailList: pointsOf(store, MeasureID) }
}

/** Saves points that are sent without their record, and updates the counts of the record. */
export function saveMeasuredPoints(call: SignedCall, wanted: readonly MeasurePointsDetail[]): StoredMeasuredPoints[] {
  return [...groupBy(wanted, ({ MeasureID }) => MeasureID ?? '')].flatMap(([MeasureID, points]) => {
    const { MeasureModel } = call.store.table(measurements).get(MeasureID) ?? throwRefusal('该实测记录不存在')
    const MeasureDetailList = [...groupBy(points, ({ MeasureItemID }) => MeasureItemID).values()].map((rows) => ({
      MeasureItemID: rows[0]!.MeasureItemID,
      MeasureItemName: rows[0]!.MeasureItemName,
      Total: sumOf(rows, 'Total'),
      Burst: sumOf(rows, 'Burst'),
      PassRate: null,
    }))
    save(call, { MeasureModel, MeasureDetailList, MeasurePointsDetailList: points })
    return pointsOf(call.store, MeasureID)
  })
}
