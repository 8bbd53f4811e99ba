import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { refusalOf } from '@/app/request'
import { whileWaiting } from '@/components/waiting'
import { isConfirmed } from '@/native/confirming'
import { CloseInspectionBatch, fetchBatches, removeStoredBatch, storedBatch } from '@/services/specialInspection'

const QUESTION = '关闭检查批次后将不会在待检查批次中显示，是否确认继续？'

/** After a lost answer the server knows better: a closed batch goes with the next download. */
async function close(InspectionBatchID: string) {
  try {
    await CloseInspectionBatch({ PostContent: InspectionBatchID })
  } catch (error) {
    if (refusalOf(error)) throw error
    await fetchBatches()
    if (await storedBatch(InspectionBatchID)) throw error
  }
  await removeStoredBatch(InspectionBatchID)
}

/** Asks first; answers whether the batch is closed, and so gone from the phone. */
export async function closeBatch(InspectionBatchID: string, line?: string): Promise<boolean> {
  if (!await isConfirmed('提示', QUESTION, '继续')) return false
  try {
    await whileWaiting(() => close(InspectionBatchID))
    shell.toast('关闭成功！')
    return true
  } catch (error) {
    shell.toast('关闭失败！')
    logFailure(error, line)
    return false
  }
}
