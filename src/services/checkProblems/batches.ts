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

/** These two actions know the content under a small first letter. */
interface BatchFields extends RequestFields {
  postContent: CheckBatch
}

const closeBatch = action<string>('CloseCheckBatch')

export const CheckBatchService = {
  /** Brings the batches of these projects up to date on the phone. */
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

  /** The phone knows the batch from then on, unless it is closed. */
  keep: (batch: CheckBatch) => store([batch]),

  /** One that was closed before is closed. After a lost answer the server knows better. */
  async CloseCheckBatch(CheckBatchID: string): Promise<void> {
    await closeBatch(CheckBatchID).catch(async (error: unknown) => {
      if (isTooLate(error)) return
      const batch = refusalOf(error) ? undefined : await CheckBatchService.storedBatch(CheckBatchID)
      if (batch) await CheckBatchService.GetAtuhCheckBatchList({ ProjectGuidList: [batch.ProID] })
      if (!batch || (await CheckBatchService.storedBatch(CheckBatchID))) throw error
    })
    // The phone can catch up with the next synchronisation.
    await store([{ CheckBatchID, IsClosed: true }]).catch(logFailure)
  },

  /** Those of a project that are on the phone, the newest first. */
  async storedBatches(ProID: string): Promise<CheckBatch[]> {
    return byTime(await DBUtils.sql.select<CheckBatch>(TABLE, { ProID })).reverse()
  },

  storedBatch: async (CheckBatchID: string): Promise<CheckBatch | undefined> =>
    (await DBUtils.sql.select<CheckBatch>(TABLE, { CheckBatchID }))[0],

  /** Those of a project, to one of which a batch belongs. */
  sections: (ProID: string) => DBUtils.sql.select<ContractSection>('t_segment', { ProID }),
}
