import { REQUEST_URL } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import type { ReportProgress } from '@/sync/area'
import { downloadChanges, downloadListChanges, type ProjectsContent } from '@/sync/download'
import { ignoreProgress, replaceRowsOfOwners, createChangedRowsWriter } from '@/sync/store'
import type { MeasureModel, MeasurePointsDetail, MeasureRecord } from './records'
import { measuredSubjectOf } from './rules'
import { MEASURE_TABLES, type SentPoints } from './tables'

const isPresent = ({ MeasureModel }: MeasureRecord) => !MeasureModel.IsDeleted

const replaceRows = (table: string, key: string, records: readonly MeasureRecord[], rows: object[]) =>
  replaceRowsOfOwners(
    table,
    key,
    { owner: 'MeasureID', ids: records.map(({ MeasureModel }) => MeasureModel.MeasureID!) },
    rows,
  )

const storeHeads = (records: readonly MeasureRecord[]) =>
  createChangedRowsWriter(
    MEASURE_TABLES.MODELS,
    'MeasureID',
  )(records.map(({ MeasureModel, ImgFileList }) => ({ ...MeasureModel, picUrl: ImgFileList })))

const storeDetails = (records: readonly MeasureRecord[]) =>
  replaceRows(
    MEASURE_TABLES.DETAILS,
    'MeasureDetailID',
    records,
    records.filter(isPresent).flatMap(({ MeasureDetailList }) => MeasureDetailList ?? []),
  )

async function storeMeasures(records: MeasureRecord[]): Promise<never[]> {
  await storeHeads(records)
  await storeDetails(records)
  return []
}

/** Downloads and stores the changed measurements of the given projects. */
export const SynchronizeMeasureList = (
  { ProjectGuidList }: ProjectsContent,
  progress: ReportProgress = ignoreProgress,
) =>
  downloadChanges(
    {
      content: { ProjectGuidList },
      action: 'SynchronizeMeasureList',
      group: 'MeasureListData',
      store: storeMeasures,
    },
    progress,
  )

export interface PointsRequest {
  ProjectIDList: string[]
  UpdateTime?: string | null
}

async function storePoints(rows: MeasurePointsDetail[]): Promise<never[]> {
  await createChangedRowsWriter(MEASURE_TABLES.POINTS, 'ID')(rows)
  return []
}

export const MeasurePointsDetailGetList = (content: PointsRequest, progress: ReportProgress = ignoreProgress) =>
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

/** Downloads the points of a project, if the server has an action for it. */
export async function updateStoredPoints(ProID: string) {
  if (REQUEST_URL.MeasurePointsDetailGetList) await MeasurePointsDetailGetList({ ProjectIDList: [ProID] })
}

/** Reads the phone's copy of a record's points. */
export async function readStoredPoints(
  model: Partial<MeasureModel> & { MeasureID: string },
): Promise<MeasurePointsDetail[]> {
  const { MeasureID } = model
  if (!REQUEST_URL.MeasurePointsDetailGetList) {
    const subject = measuredSubjectOf(model)
    const [sent] = await DBUtils.sql.select<SentPoints>(MEASURE_TABLES.SENT_POINTS, { subject })
    // The first points of a record were sent without its id.
    if (sent) return sent.points.map((row) => ({ ...row, MeasureID }))
  }
  return DBUtils.sql.select(MEASURE_TABLES.POINTS, { MeasureID })
}

/** Stores the points that were sent with a record, if the server has no action that returns them. */
export async function keepSentPoints(model: MeasureModel, points: MeasurePointsDetail[] | null | undefined) {
  if (REQUEST_URL.MeasurePointsDetailGetList || !points?.length) return
  const sent: SentPoints = { subject: measuredSubjectOf(model), points }
  await DBUtils.saveRecords(MEASURE_TABLES.SENT_POINTS, 'subject', sent)
}

/**
 * Stores the server's response to a saved record. Downloads the points of a measurement on a plan, so that the plan
 * doesn't show older ones.
 */
export async function storeSavedMeasure(record: Partial<MeasureRecord> | null, isFromPlan: boolean) {
  const { MeasureModel, ImgFileList = null, MeasureDetailList } = record ?? {}
  if (!MeasureModel?.MeasureID) return
  const saved = [{ MeasureModel, ImgFileList, MeasureDetailList: MeasureDetailList ?? [] }]
  await storeHeads(saved)
  if (MeasureDetailList) await storeDetails(saved)
  if (isFromPlan) await updateStoredPoints(MeasureModel.ProID)
}

/** Downloads the child items: the values to measure at each point of a plan, with their limits. */
export const downloadMeasureChildItems = (progress: ReportProgress = ignoreProgress) =>
  downloadListChanges(
    {
      action: 'MeasureChildItemGetList',
      list: 'MeasureChildItem',
      content: (UpdateTime) => ({ UpdateTime }),
      store: createChangedRowsWriter(MEASURE_TABLES.CHILD_ITEMS, 'MeasureChildItemID'),
    },
    progress,
  )

export const downloadPlannedPoints = (
  { ProjectGuidList }: ProjectsContent,
  progress: ReportProgress = ignoreProgress,
) =>
  downloadChanges(
    {
      content: { ProjectGuidList },
      action: 'MeasurePointGetList',
      group: 'MeasurePoint',
      store: createChangedRowsWriter(MEASURE_TABLES.PLANNED_POINTS, 'ID'),
    },
    progress,
  )
