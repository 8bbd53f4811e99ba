import { logFailure } from '@/app/failureLog'
import { isRecordAlreadyHandledError, refusalOf, type RequestFields } from '@/app/request'
import { serverAction, wholeRequestAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import type { ReportProgress } from '@/sync/area'
import { downloadChanges, type ProjectsContent } from '@/sync/download'
import { createChangedRowsWriter } from '@/sync/store'
import { sortedByCreateTime } from '@/utils'
import type { CheckBatch, ContractSection } from './records'

const TABLE = 't_check_batch'
const store = createChangedRowsWriter(TABLE, 'CheckBatchID', { dropClosed: true })

/** Creating and updating a batch expect the content as `postContent`, not `PostContent`. */
interface BatchFields extends RequestFields {
  postContent: CheckBatch
}

const closeBatch = serverAction<string>('CloseCheckBatch')

export const CheckBatchService = {
  /** Downloads what has changed in the batches of these projects. */
  GetAtuhCheckBatchList: ({ ProjectGuidList }: ProjectsContent, progress?: ReportProgress) =>
    downloadChanges<CheckBatch, CheckBatch>(
      {
        content: { ProjectGuidList },
        action: 'GetAtuhCheckBatchList',
        group: 'check_batch',
        store,
      },
      progress,
    ),

  CreateCheckBatch: wholeRequestAction<CheckBatch, BatchFields>('CreateCheckBatch'),
  UpdateCheckBatch: wholeRequestAction<CheckBatch, BatchFields>('UpdateCheckBatch'),

  /** Saves the batch on the phone, or deletes it there if it is closed or deleted. */
  storeBatch: (batch: CheckBatch) => store([batch]),

  /** Closes a batch. If the response is lost, downloads the project's batches to see whether this one is closed. */
  async CloseCheckBatch(CheckBatchID: string): Promise<void> {
    await closeBatch(CheckBatchID).catch(async (error: unknown) => {
      if (isRecordAlreadyHandledError(error)) return
      const batch = refusalOf(error) ? undefined : await CheckBatchService.storedBatch(CheckBatchID)
      if (batch) await CheckBatchService.GetAtuhCheckBatchList({ ProjectGuidList: [batch.ProID] })
      if (!batch || (await CheckBatchService.storedBatch(CheckBatchID))) throw error
    })
    // Only logs a failure: the next synchronisation deletes the closed batch from the phone.
    await store([{ CheckBatchID, IsClosed: true }]).catch(logFailure)
  },

  /** The project's batches that are on the phone, the newest first. */
  async storedBatches(ProID: string): Promise<CheckBatch[]> {
    return sortedByCreateTime(await DBUtils.sql.select<CheckBatch>(TABLE, { ProID })).reverse()
  },

  storedBatch: async (CheckBatchID: string): Promise<CheckBatch | undefined> =>
    (await DBUtils.sql.select<CheckBatch>(TABLE, { CheckBatchID }))[0],

  readContractSections: (ProID: string) => DBUtils.sql.select<ContractSection>('t_segment', { ProID }),
}
