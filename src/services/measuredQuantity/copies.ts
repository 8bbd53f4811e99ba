import { REQUEST_URL } from '@/config/requestUrl'
import type { Report } from '@/sync/area'
import { downloadChanges, downloadListChanges, type OfProjects } from '@/sync/download'
import { noReport, replaceParts, storeChanges } from '@/sync/store'
import { isSet } from '@/utils/flags'
import type { MeasurePointsDetail, MeasureRecord } from './records'
import { TABLES } from './tables'

const isPresent = ({ MeasureModel }: MeasureRecord) => !isSet(MeasureModel.IsDeleted)

const replaceRows = (table: string, key: string, records: readonly MeasureRecord[], rows: object[]) =>
  replaceParts(
    table,
    key,
    { owner: 'MeasureID', ids: records.map(({ MeasureModel }) => MeasureModel.MeasureID!) },
    rows,
  )

const storeHeads = (records: readonly MeasureRecord[]) =>
  storeChanges(
    TABLES.MODELS,
    'MeasureID',
  )(records.map(({ MeasureModel, ImgFileList }) => ({ ...MeasureModel, picUrl: ImgFileList })))

const storeDetails = (records: readonly MeasureRecord[]) =>
  replaceRows(
    TABLES.DETAILS,
    'MeasureDetailID',
    records,
    records.filter(isPresent).flatMap(({ MeasureDetailList }) => MeasureDetailList ?? []),
  )

async function storeMeasures(records: MeasureRecord[]): Promise<never[]> {
  await storeHeads(records)
  await storeDetails(records)
  return []
}

/** Downloads and stores the measurements of these projects that have changed. */
export const SynchronizeMeasureList = ({ ProjectGuidList }: OfProjects, progress: Report = noReport) =>
  downloadChanges(
    {
      content: { ProjectGuidList },
      action: 'SynchronizeMeasureList',
      group: 'MeasureListData',
      store: storeMeasures,
    },
    progress,
  )

export interface PointsWish {
  ProjectIDList: string[]
  UpdateTime?: string | null
}

async function storePoints(rows: MeasurePointsDetail[]): Promise<never[]> {
  await storeChanges(TABLES.POINTS, 'ID')(rows)
  return []
}

export const MeasurePointsDetailGetList = (content: PointsWish, progress: Report = noReport) =>
  downloadChanges(
    {
      content: { ...content },
      action: 'MeasurePointsDetailGetList',
      group: 'MeasurePointsDetail',
      listKey: 'ProjectIDList',
      timeKey: 'UpdateTime',
      store: storePoints,
    },
    progress,
  )

/**
 * Stores the server's response to a saved record. If the response lacks the points of a measurement on a plan,
 * downloads them: the plan would otherwise show older points.
 */
export async function storeSaved(record: Partial<MeasureRecord> | null, isFromPlan: boolean) {
  const { MeasureModel, ImgFileList = null, MeasureDetailList, MeasurePointsDetailList: points } = record ?? {}
  if (!MeasureModel?.MeasureID) return
  const saved = [{ MeasureModel, ImgFileList, MeasureDetailList: MeasureDetailList ?? [] }]
  await storeHeads(saved)
  if (MeasureDetailList) await storeDetails(saved)
  if (points) await replaceRows(TABLES.POINTS, 'ID', saved, [...points])
  else if (isFromPlan && REQUEST_URL.MeasurePointsDetailGetList) {
    await MeasurePointsDetailGetList({ ProjectIDList: [MeasureModel.ProID] })
  }
}

/** Downloads which values are measured at the points of a plan, with their limits. */
export const downloadChildItems = (progress: Report = noReport) =>
  downloadListChanges(
    {
      action: 'MeasureChildItemGetList',
      list: 'MeasureChildItem',
      content: (UpdateTime) => ({ UpdateTime }),
      store: storeChanges(TABLES.CHILD_ITEMS, 'MeasureChildItemID'),
    },
    progress,
  )

export const downloadPlannedPoints = ({ ProjectGuidList }: OfProjects, progress: Report = noReport) =>
  downloadChanges(
    {
      content: { ProjectGuidList },
      action: 'MeasurePointGetList',
      group: 'MeasurePoint',
      store: storeChanges(TABLES.PLANNED_POINTS, 'ID'),
    },
    progress,
  )
