import { isOffline } from '@/app/online'
import type { RequestFields } from '@/app/request'
import { wholeRequestAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { GetInspectionTemplateChildList, quickDownloads } from '@/services/baseData'
import type { ReportProgress } from '@/sync/area'
import { downloadChanges, type ProjectsContent } from '@/sync/download'
import { createChangedRowsWriter } from '@/sync/store'
import { sortedByCreateTime } from '@/utils'
import type {
  BatchDetailEntry,
  InspectionBatchFields,
  InspectionBatchModel,
  InspectionItem,
  InspectionTemplate,
  StoredInspectionBatch,
  SyncedInspectionBatch,
  InspectionTemplateClass,
} from './records'

const TABLE = 't_inspection_batch'
const KEY = 'InspectionBatchID'

const store = createChangedRowsWriter(TABLE, KEY, { dropClosed: true })

/** Stores the results of check items on the phone. */
export const dataRecordHandle = (entries: readonly BatchDetailEntry[]) =>
  DBUtils.tableHandle(
    entries.map(({ InspectionBatchDetailModel }) => InspectionBatchDetailModel),
    't_inspection_record',
    'InspectionBatchDetailID',
  )

async function storeBatches(batches: SyncedInspectionBatch[]): Promise<never[]> {
  const open = batches.filter(({ InspectionBatchModel: batch }) => !batch.IsClosed && !batch.IsDeleted)
  await dataRecordHandle(open.flatMap(({ InspectionBatchDetailList }) => InspectionBatchDetailList ?? []))
  await store(
    batches.map(({ InspectionBatchModel, InspectionBatchImgList }) => ({
      ...InspectionBatchModel,
      pics: (InspectionBatchImgList ?? []).map(({ FileUrl }) => FileUrl),
    })),
  )
  return []
}

/** Downloads the user's batches. `ProjectGuidList` holds one invented id in place of the ids of projects. */
export const GetInspectionBatch = ({ ProjectGuidList }: ProjectsContent, progress?: ReportProgress) =>
  downloadChanges(
    {
      content: { ProjectGuidList },
      action: 'GetInspectionBatch',
      group: 'inspection_batch',
      store: storeBatches,
    },
    progress,
  )

export const downloadInspectionBatches = (progress?: ReportProgress) =>
  GetInspectionBatch({ ProjectGuidList: [KEY] }, progress)

export const GetInspectionTemplate = wholeRequestAction<{ Items: InspectionTemplate[] | null } | null>(
  'GetInspectionTemplate',
)

interface BatchRequest extends RequestFields {
  PostContent: InspectionBatchFields
}

/** Creates a batch. By the `saveLocalTime` of the form the server recognises a repeated request. */
export const CreateInspectionBatch = wholeRequestAction<InspectionBatchModel, BatchRequest>('CreateInspectionBatch')
export const UpdateInspectionBatch = wholeRequestAction<unknown, BatchRequest>('UpdateInspectionBatch')
export const GetPageListPrimaryContractRange = wholeRequestAction<
  { PrimaryContractRangeID: string; PrimaryContractRangeName: string }[]
>('GetPageListPrimaryContractRange')

export const readStoredInspectionBatch = async (
  InspectionBatchID: string,
): Promise<StoredInspectionBatch | undefined> =>
  (await DBUtils.sql.select<StoredInspectionBatch>(TABLE, { InspectionBatchID }))[0]

/** Reads the project's batches without scores from the phone, the newest first. Leaves out safety inspections. */
export async function readStoredInspectionBatches(ProID: string): Promise<StoredInspectionBatch[]> {
  const batches = await DBUtils.sql.select<StoredInspectionBatch>(TABLE, { ProID })
  // Compares here, as some servers send 0 for false, or no flag at all.
  return sortedByCreateTime(
    batches.filter(({ IsOpenScore, IsSafetyInspection }) => !IsOpenScore && !IsSafetyInspection),
  ).reverse()
}

export const storeInspectionBatch = (batch: StoredInspectionBatch) => store([batch])

export async function updateStoredInspectionBatch(
  InspectionBatchID: string,
  fields: Partial<StoredInspectionBatch>,
): Promise<void> {
  await DBUtils.sql.updateTableColumns(TABLE, Object.keys(fields))
  await DBUtils.sql.update(TABLE, fields, { InspectionBatchID })
}

export async function removeStoredInspectionBatch(InspectionBatchID: string): Promise<void> {
  await DBUtils.sql.delete(TABLE, { InspectionBatchID })
}

/** Reads the classes of a template from the phone, sorted by their numbers. */
async function templateClasses(InspectionTemplateID: string): Promise<InspectionTemplateClass[]> {
  const classes = await DBUtils.sql.select<InspectionTemplateClass>('t_inspection_class', { InspectionTemplateID })
  return classes.sort((one, other) => one.Number - other.Number)
}

/** Reads the classes of a batch's template. Downloads them first if the phone has none and a network. */
export async function readInspectionTemplateClasses({
  InspectionTemplateID,
}: Pick<StoredInspectionBatch, 'InspectionTemplateID'>) {
  const classes = await templateClasses(InspectionTemplateID)
  if (classes.length || isOffline()) return classes
  // Downloads the items first: once classes are stored, this function downloads nothing any more.
  await quickDownloads.GetInspectionCheckItem()
  await GetInspectionTemplateChildList({ PostContent: {} })
  return templateClasses(InspectionTemplateID)
}

export const readCheckItemsOfClass = (InspectionTemplateChildID: string) =>
  DBUtils.sql.select<InspectionItem>('t_inspection_item', { InspectionTemplateChildID })

/** Reads the unsent problems of a batch, with the check item on which each problem was found. */
export const readProblemDraftsOfBatch = (CheckBatchID: string) =>
  DBUtils.sql.select<{ CheckItemID: string }>('t_local_check', { CheckBatchID })
