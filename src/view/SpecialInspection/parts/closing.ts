import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { whileWaiting } from '@/components/waiting'
import { NativeUI } from '@/native/ui'
import { CloseInspectionBatch, removeStoredBatch } from '@/services/specialInspection'

const QUESTION = '关闭检查批次后将不会在待检查批次中显示，是否确认继续？'

/** Asks first; answers whether the batch is closed, and so gone from the phone. */
export async function closeBatch(InspectionBatchID: string, line?: string): Promise<boolean> {
  if (await NativeUI.showDialog('提示', QUESTION, ['取消', '继续']) !== 1) return false
  try {
    await whileWaiting(async () => {
      await CloseInspectionBatch({ PostContent: InspectionBatchID })
      await removeStoredBatch(InspectionBatchID)
    })
    shell.toast('关闭成功！')
    return true
  } catch (error) {
    shell.toast('关闭失败！')
    logFailure(error, line)
    return false
  }
}
