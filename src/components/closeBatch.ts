import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { askToConfirm } from '@/native/confirming'
import { runWithWaitingLayer } from '@/native/waiting'

/** Asks the user, then closes an inspection batch by calling `close`. Returns false if he declines or `close` fails. */
export async function confirmAndCloseBatch(close: () => Promise<unknown>, logLabel?: string): Promise<boolean> {
  if (!(await askToConfirm('提示', '关闭检查批次后将不会在待检查批次中显示，是否确认继续？', '继续'))) return false
  try {
    await runWithWaitingLayer(close)
    shell.toast('关闭成功！')
    return true
  } catch (error) {
    shell.toast('关闭失败！')
    logFailure(error, logLabel)
    return false
  }
}
