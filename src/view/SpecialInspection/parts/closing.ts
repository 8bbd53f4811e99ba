import { logFailure } from '@/app/failureLog'
import { refusalOf } from '@/app/request'
import { askAndClose } from '@/components/closeBatch'
import { CloseInspectionBatch, fetchBatches, removeStoredBatch, storedBatch } from '@/services/specialInspection'

/** After a lost answer the server knows better: a closed batch goes with the next download. */
async function close(InspectionBatchID: string) {
  try {
    await CloseInspectionBatch({ PostContent: InspectionBatchID })
  } catch (error) {
    if (refusalOf(error)) throw error
    await fetchBatches()
    if (await storedBatch(InspectionBatchID)) throw error
  }
  await removeStoredBatch(InspectionBatchID).catch(logFailure)
}

/** Answers whether the batch is closed, and so gone from the phone. */
export const closeBatch = (InspectionBatchID: string, line?: string) =>
  askAndClose(() => close(InspectionBatchID), line)
