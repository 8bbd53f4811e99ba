import { logFailure } from '@/app/failureLog'
import { refusalOf } from '@/app/request'
import { confirmAndCloseBatch } from '@/components/closeBatch'
import {
  CloseInspectionBatch,
  downloadInspectionBatches,
  removeStoredInspectionBatch,
  readStoredInspectionBatch,
} from '@/services/specialInspection'

/** Closes the batch. If the response is lost, a download shows whether it is closed: closed batches leave the phone. */
async function close(InspectionBatchID: string) {
  try {
    await CloseInspectionBatch({ PostContent: InspectionBatchID })
  } catch (error) {
    if (refusalOf(error)) throw error
    await downloadInspectionBatches()
    if (await readStoredInspectionBatch(InspectionBatchID)) throw error
  }
  await removeStoredInspectionBatch(InspectionBatchID).catch(logFailure)
}

/** Closes the batch if the user confirms, and removes it from the phone. Returns whether it was closed. */
export const confirmAndCloseInspectionBatch = (InspectionBatchID: string, line?: string) =>
  confirmAndCloseBatch(() => close(InspectionBatchID), line)
