import { randomUUID } from 'node:crypto'
import type {
  LocalMeasure,
  MeasureDetail,
  MeasureImage,
  MeasureModel,
  MeasurePointsDetail,
  MeasureRecord,
} from '../../src/services/measuredQuantity/records'
import { partyOf, passRate, pooledRate } from '../../src/services/measuredQuantity/rules'
import { groupBy } from '../../src/utils/lists'
import { refuse, type SignedCall, slashTime } from '../action'
import { only } from '../company/lists'
import { once, partOf } from '../company/receipts'
import { buildings, zeroId } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'

type StoredModel = MeasureModel & { MeasureID: string; CreateTime: string; UpdateTime: string }
export type StoredDetail = MeasureDetail & { MeasureID: string; MeasureDetailID: string }
export type StoredPoints = MeasurePointsDetail & { ID: string; MeasureID: string }

export interface Measurement {
  MeasureID: string
  ProID: string
  MeasureModel: StoredModel
  MeasureDetailList: StoredDetail[]
  ImgFileList: MeasureImage[]
  /** Counts its changes. */
  version?: number
}

export const measurements = defineTable<Measurement>('measurement', 'MeasureID', { project: 'ProID' })
export const measuredPoints = defineTable<StoredPoints>('measuredPoints', 'ID', { project: 'ProjectID' })

export type MeasureWish = Partial<Omit<LocalMeasure, 'MeasureModel' | 'ImgFileList'>> & {
  MeasureModel: Partial<MeasureModel> & { ProID: string }
  ImgFileList?: MeasureImage[] | null
}

const placeOf = ({ BuildingID, BuildingUnitID, FloorID, RoomID, MeasureItemID, CheckObj }: Partial<MeasureModel>) =>
  [BuildingID, BuildingUnitID || zeroId, FloorID, RoomID || zeroId, MeasureItemID, CheckObj].join(' ')

/** A place has one record for each item and party. */
function recordOf({ store }: SignedCall, model: MeasureWish['MeasureModel']): Measurement | undefined {
  const known = store.table(measurements).where({ ProID: model.ProID })
  const place = placeOf(model)
  return (
    known.find(({ MeasureID }) => MeasureID === model.MeasureID) ??
    known.find(({ MeasureModel }) => placeOf(MeasureModel) === place)
  )
}

/** The head as the asker may write it; who measured for whom isn't his to say. */
function checkedModel({ store, asker }: SignedCall, { MeasureModel: model }: MeasureWish) {
  const party = partyOf(asker.organisation.OrgType) || refuse('您不能填报实测实量')
  if (model.CheckObj && model.CheckObj !== party) refuse('只能填报本单位的实测数据')
  if (store.table(buildings).get(model.BuildingID ?? '')?.ProjectID !== model.ProID) refuse('实测部位不在此项目中')
  const said = only(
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
    BuildingUnitID: model.BuildingUnitID || zeroId,
    RoomID: model.RoomID || zeroId,
  } as MeasureModel
}

function checkedDetail({ MeasureItemID, MeasureItemName, Total, Burst }: MeasureDetail) {
  const isCount = (value: number) => Number.isInteger(value) && value >= 0
  if (!isCount(Total) || !isCount(Burst)) refuse('计算点数和爆点数必须是整数')
  if (Burst > Total) refuse('爆点数不能超过计算点数')
  return { MeasureItemID, MeasureItemName, Total, Burst, PassRate: Total ? passRate({ Total, Burst }) : null }
}

/** The record's rows after this one was taken in; `isWhole`: those that it doesn't name are gone. */
function mergedDetails(
  known: readonly StoredDetail[],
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
 * A plan names every sub-item that was chosen on it, also those without a point. Such a row says nothing, unless the
 * points of an earlier time were taken away.
 */
const said = (points: readonly StoredPoints[], wanted: readonly MeasureDetail[]) =>
  wanted.filter(
    (row) =>
      row.Total ||
      row.PassRate !== null ||
      sumOf(
        points.filter(({ MeasureItemID }) => MeasureItemID === row.MeasureItemID),
        'Total',
      ),
  )

/** A plan may be saved without a point: nobody has measured there. */
export const hasValue = ({ MeasureDetailList }: Measurement) => MeasureDetailList.some(({ Total }) => Total > 0)

/** What is listed and counted. */
export const measuredIn = (store: Store) => store.table(measurements).all().filter(hasValue)

function savePoints({ store }: SignedCall, { MeasureID, ProID }: Measurement, wanted: readonly MeasurePointsDetail[]) {
  const known = new Map(pointsOf(store, MeasureID).map((row) => [row.MeasureChildItemID, row.ID]))
  for (const row of wanted) {
    store.table(measuredPoints).put({
      ID: known.get(row.MeasureChildItemID) ?? randomUUID(),
      MeasureID,
      ProjectID: ProID,
      ...only(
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

/** Counts that were typed in replace the points from which the former ones came. */
function dropOldPoints({ store }: SignedCall, { MeasureID, MeasureDetailList }: Measurement) {
  const table = store.table(measuredPoints)
  const points = pointsOf(store, MeasureID)
  for (const item of new Set(points.map(({ MeasureItemID }) => MeasureItemID))) {
    const own = points.filter(({ MeasureItemID }) => MeasureItemID === item)
    const row = MeasureDetailList.find(({ MeasureItemID }) => MeasureItemID === item)
    if (row?.Total !== sumOf(own, 'Total') || row.Burst !== sumOf(own, 'Burst'))
      own.forEach(({ ID }) => table.remove(ID))
  }
}

function save(call: SignedCall, wish: MeasureWish, isRefilled = Boolean(wish.MeasureModel.MeasureID)) {
  const { MeasureDetailList, ImgFileList, MeasurePointsDetailList } = wish
  const model = checkedModel(call, wish)
  const known = recordOf(call, model)
  if (known && known.MeasureModel.CheckObj !== model.CheckObj) refuse('只能填报本单位的实测数据')
  const MeasureID = known?.MeasureID ?? randomUUID()
  const fromPlan = Boolean(MeasurePointsDetailList?.length)
  const isWhole = isRefilled && !fromPlan
  const wanted = said(pointsOf(call.store, MeasureID), MeasureDetailList ?? [])
  const details = mergedDetails(known?.MeasureDetailList ?? [], MeasureID, wanted, isWhole)
  const images = [...(isWhole ? [] : (known?.ImgFileList ?? [])), ...(ImgFileList ?? [])]
  const time = slashTime()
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
      PassRate: pooledRate(details),
      Description: (isWhole ? model.Description : model.Description || known?.MeasureModel.Description) ?? '',
      CreaterID: known?.MeasureModel.CreaterID ?? account.ID,
      CreateTime: known?.MeasureModel.CreateTime ?? time,
      UpdateName: account.UserName,
      UpdateTime: time,
    },
  })
  savePoints(call, record, MeasurePointsDetailList ?? [])
  dropOldPoints(call, record)
  return { MeasureID, isNew: !known, version }
}

/**
 * What is measured on a plan changes only the sub-items that it names, and so does a second new record of the same
 * place. One that was opened and filled in anew replaces all of it.
 */
export function saveMeasurement(call: SignedCall, wish: MeasureWish, place = 0): string {
  const { MeasureModel, saveLocalTime } = wish
  return once(
    partOf(call, wish, saveLocalTime, place),
    `measured ${MeasureModel.MeasureID ?? ''}`,
    () => save(call, wish),
    {
      correct({ MeasureID, isNew, version }) {
        // What others have measured there since then stays.
        const isOwn = call.store.table(measurements).get(MeasureID)?.version === version
        const again = { ...wish, MeasureModel: { ...MeasureModel, MeasureID } }
        return { ...save(call, again, isOwn && (isNew || Boolean(MeasureModel.MeasureID))), isNew }
      },
    },
  ).MeasureID
}

/** A whole record, as phones receive it. */
export function measureRecord({ store }: SignedCall, MeasureID: string): MeasureRecord {
  const known = store.table(measurements).get(MeasureID) ?? refuse('该实测记录不存在')
  const { MeasureModel, MeasureDetailList, ImgFileList } = known
  return { MeasureModel, MeasureDetailList, ImgFileList, MeasurePointsDetailList: pointsOf(store, MeasureID) }
}

/** Points that come without their record: its counts follow them. */
export function saveMeasuredPoints(call: SignedCall, wanted: readonly MeasurePointsDetail[]): StoredPoints[] {
  return [...groupBy(wanted, ({ MeasureID }) => MeasureID ?? '')].flatMap(([MeasureID, points]) => {
    const { MeasureModel } = call.store.table(measurements).get(MeasureID) ?? refuse('该实测记录不存在')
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
