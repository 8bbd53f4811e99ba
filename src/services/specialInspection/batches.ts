import { isOffline } from '@/app/online'
import type { RequestFields } from '@/app/request'
import { request } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { GetInspectionTemplateChildList, quickly } from '@/services/baseData'
import type { Report } from '@/sync/area'
import { downloadChanges, type OfProjects } from '@/sync/download'
import { storeChanges } from '@/sync/store'
import { byTime } from '@/utils'
import { isSet } from '@/utils/flags'
import type {
  BatchDetailEntry,
  BatchFields,
  InspectionBatchModel,
  InspectionItem,
  InspectionTemplate,
  StoredBatch,
  SyncedBatch,
  TemplateClass,
} from './records'

const TABLE = 't_inspection_batch'
const KEY = 'InspectionBatchID'

/** The list asks the table by these two, so they have one form there, whatever the server writes. */
const withFlags = <Fields extends Partial<StoredBatch>>({ IsOpenScore, IsSafetyInspection, ...fields }: Fields) => ({
  ...fields,
  ...(IsOpenScore !== undefined && { IsOpenScore: isSet(IsOpenScore) }),
  ...(IsSafetyInspection !== undefined && { IsSafetyInspection: Number(IsSafetyInspection) }),
})

const store = (batches: readonly StoredBatch[]) =>
  storeChanges(TABLE, KEY, { dropClosed: true })(batches.map(withFlags))

/** Keeps what was scored in batches. */
export const dataRecordHandle = (entries: readonly BatchDetailEntry[]) =>
  DBUtils.tableHandle(
    entries.map(({ InspectionBatchDetailModel }) => InspectionBatchDetailModel),
    't_inspection_record',
    'InspectionBatchDetailID',
  )

async function storeBatches(batches: SyncedBatch[]): Promise<never[]> {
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

/** Brings the user's batches to the phone. One invented id in the list stands for all of them. */
export const GetInspectionBatch = ({ ProjectGuidList }: OfProjects, progress?: Report) =>
  downloadChanges(
    {
      content: { ProjectGuidList },
      action: 'GetInspectionBatch',
      group: 'inspection_batch',
      store: storeBatches,
    },
    progress,
  )

export const fetchBatches = (progress?: Report) => GetInspectionBatch({ ProjectGuidList: [KEY] }, progress)

export const GetInspectionTemplate = request<{ Items: InspectionTemplate[] | null } | null>('GetInspectionTemplate')

interface BatchRequest extends RequestFields {
  PostContent: BatchFields
}

/** With the `saveLocalTime` of the form beside it, a batch whose answer got lost isn't made twice. */
export const CreateInspectionBatch = request<InspectionBatchModel, BatchRequest>('CreateInspectionBatch')
export const UpdateInspectionBatch = request<unknown, BatchRequest>('UpdateInspectionBatch')
export const GetPageListPrimaryContractRange = request<
  { PrimaryContractRangeID: string; PrimaryContractRangeName: string }[]
>('GetPageListPrimaryContractRange')

export const storedBatch = async (InspectionBatchID: string): Promise<StoredBatch | undefined> =>
  (await DBUtils.sql.select<StoredBatch>(TABLE, { InspectionBatchID }))[0]

/** The ordinary batches of a project that aren't scored, the newest first. */
export const storedBatches = async (ProID: string): Promise<StoredBatch[]> =>
  byTime(await DBUtils.sql.select<StoredBatch>(TABLE, { ProID, IsOpenScore: false, IsSafetyInspection: 0 })).reverse()

/** Enters a batch that the phone hasn't had. */
export const addStoredBatch = (batch: StoredBatch) => store([batch])

export async function updateStoredBatch(InspectionBatchID: string, fields: Partial<StoredBatch>): Promise<void> {
  await DBUtils.sql.updateTableColumns(TABLE, Object.keys(fields))
  await DBUtils.sql.update(TABLE, withFlags(fields), { InspectionBatchID })
}

export async function removeStoredBatch(InspectionBatchID: string): Promise<void> {
  await DBUtils.sql.delete(TABLE, { InspectionBatchID })
}

/** In their order. */
async function templateClasses(InspectionTemplateID: string): Promise<TemplateClass[]> {
  const classes = await DBUtils.sql.select<TemplateClass>('t_inspection_class', { InspectionTemplateID })
  return classes.sort((one, other) => one.Number - other.Number)
}

/** The same for a batch, which may be the first that the phone hears of a new template. */
export async function classesOfBatch({ InspectionTemplateID }: Pick<StoredBatch, 'InspectionTemplateID'>) {
  const classes = await templateClasses(InspectionTemplateID)
  if (classes.length || isOffline()) return classes
  // Once there are classes, nobody asks for their items again.
  await quickly.GetInspectionCheckItem()
  await GetInspectionTemplateChildList({ PostContent: {} })
  return templateClasses(InspectionTemplateID)
}

export const classItems = (InspectionTemplateChildID: string) =>
  DBUtils.sql.select<InspectionItem>('t_inspection_item', { InspectionTemplateChildID })

/** On which check items the problems were found that the user keeps as drafts. */
export const draftsOfBatch = (CheckBatchID: string) =>
  DBUtils.sql.select<{ CheckItemID: string }>('t_local_check', { CheckBatchID })
