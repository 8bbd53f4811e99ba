import { randomUUID } from 'node:crypto'
import type {
  LocalMeasure,
  MeasureDetail,
  MeasureImage,
  MeasureModel,
  MeasurePointsDetail,
  MeasureRecord,
} from '../../src/services/measuredQuantity/records'
import { measuredSubjectOf, measuringPartyOf } from '../../src/services/measuredQuantity/rules'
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
}

export const measurements = defineTable<Measurement>('measurement', 'MeasureID', { project: 'ProID' })
export const measuredPoints = defineTable<StoredMeasuredPoints>('measuredPoints', 'ID', { project: 'ProjectID' })

export type MeasurementRequest = Partial<Omit<LocalMeasure, 'MeasureModel' | 'ImgFileList'>> & {
  MeasureModel: Partial<MeasureModel> & { ProID: string }
  ImgFileList?: MeasureImage[] | null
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
    'PassRate',
    'Description',
  )
  return {
    ...said,
    CheckObj: party,
    BuildingUnitID: model.BuildingUnitID || NO_ID,
    RoomID: model.RoomID || NO_ID,
  } as MeasureModel
}

function checkedDetail(row: MeasureDetail) {
  const { Total, Burst } = row
  const isCount = (value: number) => Number.isInteger(value) && value >= 0
  if (!isCount(Total) || !isCount(Burst)) throwRefusal('计算点数和爆点数必须是整数')
  if (Burst > Total) throwRefusal('爆点数不能超过计算点数')
  return pickFields(row, 'MeasureItemID', 'MeasureItemName', 'Total', 'Burst', 'PassRate')
}

const pointsOf = (store: Store, MeasureID: string) => store.table(measuredPoints).where({ MeasureID })

/** False for a record that was saved without points: nothing was measured there. */
export const hasMeasuredPoints = ({ MeasureDetailList }: Measurement) =>
  MeasureDetailList.some(({ Total }) => Total > 0)

/** The records with at least one measured point. */
export const findMeasurementsWithPoints = (store: Store) => store.table(measurements).all().filter(hasMeasuredPoints)

/** Adds and replaces points of a record. Those that the request lacks stay. */
function savePoints({ store }: SignedCall, { MeasureID, ProID }: Measurement, points: readonly MeasurePointsDetail[]) {
  const storedPoints = pointsOf(store, MeasureID)
  for (const row of points) {
    const stored =
      storedPoints.find(({ ID }) => ID === row.ID) ??
      storedPoints.find(({ MeasureChildItemID }) => MeasureChildItemID === row.MeasureChildItemID)
    store.table(measuredPoints).put({
      ID: stored?.ID ?? randomUUID(),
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

/** Records without points aren't listed, so phones can't know their ids. */
const findEmptyRecord = ({ store }: SignedCall, model: MeasureModel) =>
  store
    .table(measurements)
    .where({ ProID: model.ProID })
    .find((record) => !hasMeasuredPoints(record) && measuredSubjectOf(record.MeasureModel) === measuredSubjectOf(model))

/** Stores the record as it is sent. If the server has a record with this id, the whole record is replaced. */
function save(call: SignedCall, wish: MeasurementRequest, id = wish.MeasureModel.MeasureID) {
  const model = checkedModel(call, wish)
  const storedRecord = call.store.table(measurements).get(id ?? '') ?? findEmptyRecord(call, model)
  if (storedRecord && storedRecord.MeasureModel.CheckObj !== model.CheckObj) throwRefusal('只能填报本单位的实测数据')
  const MeasureID = storedRecord?.MeasureID ?? randomUUID()
  const points = wish.MeasurePointsDetailList ?? []
  // Only the points of a new record may lack its id.
  if (wish.MeasureModel.MeasureID && points.some((row) => row.MeasureID !== MeasureID))
    throwRefusal('测点不属于该实测记录')
  const { account } = call.asker
  const time = timeWithSlashes()
  const record = call.store.table(measurements).put({
    MeasureID,
    ProID: model.ProID,
    MeasureDetailList: (wish.MeasureDetailList ?? []).map((row) => ({
      ...checkedDetail(row),
      MeasureID,
      MeasureDetailID: row.MeasureDetailID ?? randomUUID(),
    })),
    ImgFileList: wish.ImgFileList ?? [],
    MeasureModel: {
      ...model,
      MeasureID,
      CreaterID: storedRecord?.MeasureModel.CreaterID ?? account.ID,
      CreateTime: storedRecord?.MeasureModel.CreateTime ?? time,
      UpdateName: account.UserName,
      UpdateTime: time,
    },
  })
  savePoints(call, record, points)
  return { MeasureID }
}

/** Saves a measurement. A request that is sent again replaces its first version. */
export const saveMeasurement = (call: SignedCall, wish: MeasurementRequest, index = 0): string =>
  performOnce(
    createCallForRequestPart(call, wish, index),
    `measured ${wish.MeasureModel.MeasureID ?? ''}`,
    () => save(call, wish),
    { correct: ({ MeasureID }) => save(call, wish, MeasureID) },
  ).MeasureID

/** The record with its rows and pictures, as phones get it. */
export function readMeasurement({ store }: SignedCall, MeasureID: string): MeasureRecord {
  const known = store.table(measurements).get(MeasureID) ?? throwRefusal('该实测记录不存在')
  const { MeasureModel, MeasureDetailList, ImgFileList } = known
  return { MeasureModel, MeasureDetailList, ImgFileList }
}

/** Saves points that are sent without their record. */
export function saveMeasuredPoints(call: SignedCall, rows: readonly MeasurePointsDetail[]): StoredMeasuredPoints[] {
  return [...groupBy(rows, ({ MeasureID }) => MeasureID ?? '')].flatMap(([MeasureID, points]) => {
    const record = call.store.table(measurements).get(MeasureID) ?? throwRefusal('该实测记录不存在')
    checkedModel(call, record)
    savePoints(call, record, points)
    return pointsOf(call.store, MeasureID)
  })
}
