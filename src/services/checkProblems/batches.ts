import { logFailure } from '@/app/failureLog'
import { isTooLate, refusalOf, type RequestFields } from '@/app/request'
import { action, request } from '@/app/request/actions'
import { DBUtils } from '@/db'
import type { Report } from '@/sync/area'
import { downloadChanges, type OfProjects } from '@/sync/download'
import { storeChanges } from '@/sync/store'
import { byTime } from '@/utils'
import type { CheckBatch, ContractSection } from './records'

const TABLE = 't_check_batch'
const store = storeChanges(TABLE, 'CheckBatchID', { dropClosed: true })

/** Creating and updating a batch expect the content as `postContent`, not `PostContent`. */
interface BatchFields extends RequestFields {
  postContent: CheckBatch
}

const closeBatch = action<string>('CloseCheckBatch')

export const CheckBatchService = {
  /** Downloads what has changed in the batches of these projects. */
  GetAtuhCheckBatchList: ({ ProjectGuidList }: OfProjects, progress?: Report) =>
    downloadChanges<CheckBatch, CheckBatch>(
      {
        content: { ProjectGuidList },
        action: 'GetAtuhCheckBatchList',
        group: 'check_batch',
        store,
      },
      progress,
    ),

  CreateCheckBatch: request<CheckBatch, BatchFields>('CreateCheckBatch'),
  UpdateCheckBatch: request<CheckBatch, BatchFields>('UpdateCheckBatch'),

  /** Saves the batch on the phone, or deletes it there if it is closed. */
  keep: (batch: CheckBatch) => store([batch]),

  /** Closes a batch. If the response is lost, downloads the batch to see whether the server has closed it. */
  async CloseCheckBatch(CheckBatchID: string): Promise<void> {
    await closeBatch(CheckBatchID).catch(async (error: unknown) => {
      if (isTooLate(error)) return
      const batch = refusalOf(error) ? undefined : await CheckBatchService.storedBatch(CheckBatchID)
      if (batch) await CheckBatchService.GetAtuhCheckBatchList({ ProjectGuidList: [batch.ProID] })
      if (!batch || (await CheckBatchService.storedBatch(CheckBatchID))) throw error
    })
    // Only logs a failure: the next synchronisation deletes the closed batch from the phone.
    await store([{ CheckBatchID, IsClosed: true }]).catch(logFailure)
  },

  /** The project's batches that are on the phone, the newest first. */
  async storedBatches(ProID: string): Promise<CheckBatch[]> {
    return byTime(await DBUtils.sql.select<CheckBatch>(TABLE, { ProID })).reverse()
  },

  storedBatch: async (CheckBatchID: string): Promise<CheckBatch | undefined> =>
    (await DBUtils.sql.select<CheckBatch>(TABLE, { CheckBatchID }))[0],

  /** The contract sections of a project. Each batch belongs to one of them. */
  sections: (ProID: string) => DBUtils.sql.select<ContractSection>('t_segment', { ProID }),
}
