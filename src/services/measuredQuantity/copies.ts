import type { Report } from '@/sync/area'
import { downloadChanges, downloadListChanges, type OfProjects } from '@/sync/download'
import { noReport, replaceParts, storeChanges } from '@/sync/store'
import type { MeasurePointsDetail, MeasureRecord } from './records'
import { TABLES } from './tables'

const isPresent = ({ MeasureModel }: MeasureRecord) => MeasureModel.IsDeleted !== true

const replaceRows = (table: string, key: string, records: readonly MeasureRecord[], rows: object[]) =>
  replaceParts(table, key, { owner: 'MeasureID', ids: records.map(({ MeasureModel }) => MeasureModel.MeasureID!) }, rows)

async function storeMeasures(records: MeasureRecord[]): Promise<never[]> {
  const heads = records.map(({ MeasureModel, ImgFileList }) => ({ ...MeasureModel, picUrl: ImgFileList }))
  await storeChanges(TABLES.MODELS, 'MeasureID')(heads)
  await replaceRows(TABLES.DETAILS, 'MeasureDetailID', records,
    records.filter(isPresent).flatMap(({ MeasureDetailList }) => MeasureDetailList ?? []))
  return []
}

/** A record that was sent is on the phone like one that came from the server, with its points. */
export async function storeSaved(record: MeasureRecord) {
  if (!record?.MeasureModel?.MeasureID) return
  await storeMeasures([record])
  if (record.MeasurePointsDetailList) await replaceRows(TABLES.POINTS, 'ID', [record], [...record.MeasurePointsDetailList])
}

/** Brings the records of the projects to the phone. */
export const SynchronizeMeasureList = ({ ProjectGuidList }: OfProjects, progress: Report = noReport) =>
  downloadChanges({
    content: { ProjectGuidList }, action: 'SynchronizeMeasureList', group: 'MeasureListData', store: storeMeasures,
  }, progress)

export interface PointsWish {
  ProjectIDList: string[]
  UpdateTime?: string | null
}

async function storePoints(rows: MeasurePointsDetail[]): Promise<never[]> {
  await storeChanges(TABLES.POINTS, 'ID')(rows)
  return []
}

export const MeasurePointsDetailGetList = (content: PointsWish, progress: Report = noReport) =>
  downloadChanges({
    content: { ...content }, action: 'MeasurePointsDetailGetList', group: 'MeasurePointsDetail',
    listKey: 'ProjectIDList', timeKey: 'UpdateTime', store: storePoints,
  }, progress)

/** What is measured at a point, and within which limits. */
export const downloadChildItems = (progress: Report = noReport) => downloadListChanges({
  action: 'MeasureChildItemGetList', list: 'MeasureChildItem', content: (UpdateTime) => ({ UpdateTime }),
  store: storeChanges(TABLES.CHILD_ITEMS, 'MeasureChildItemID'),
}, progress)

export const downloadPlannedPoints = ({ ProjectGuidList }: OfProjects, progress: Report = noReport) => downloadChanges({
  content: { ProjectGuidList }, action: 'MeasurePointGetList', group: 'MeasurePoint',
  store: storeChanges(TABLES.PLANNED_POINTS, 'ID'),
}, progress)
