import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { NativeUtil } from '@/native'
import { askToConfirm, askToConfirmLoss } from '@/native/confirming'
import { NativeUI, type WaitingHandle } from '@/native/ui'
import { clearAllCache, countUnsentWork } from '@/services/clearing'

const TITLE = '清除数据缓存'
/** In ms. If clearing can't begin within this time, the user is told that it waits for a synchronisation. */
const PATIENCE = 400

/** Returns a warning about unsent work that would be lost, or an empty text if all work has been sent. */
async function findLoss(): Promise<string> {
  try {
    const unsent = await countUnsentWork(false)
    return unsent ? `本机有${unsent}项工作还没有上传，清除后无法恢复。` : ''
  } catch (error) {
    logFailure(error)
    return '本机数据没能全部读取，可能还有没上传的工作，清除后无法恢复。'
  }
}

/** Clears the cache once no synchronisation is running. Until then the user can cancel. */
async function clearInTurn(callback: Parameters<typeof clearAllCache>[0]) {
  const leaving = new AbortController()
  let waiting: WaitingHandle | undefined
  const timer = setTimeout(() => {
    waiting = NativeUI.showWaiting('数据同步结束后开始清除，关闭则不清除', true, true)
    waiting.onClose(() => leaving.abort())
  }, PATIENCE)
  const onBegin = () => {
    clearTimeout(timer)
    const earlier = waiting
    waiting = NativeUI.showWaiting('正在清除缓存...', false)
    void earlier?.close()
  }
  await clearAllCache(callback, false, { onBegin, signal: leaving.signal })
  clearTimeout(timer)
  await waiting?.close()
}

/** Clears business data, drafts and unsent records on the phone, after warning the user about unsent work. */
export async function confirmAndClearCache(): Promise<void> {
  if (!(await askToConfirm(TITLE, '确定清除所有缓存数据吗？'))) return
  const loss = await findLoss()
  if (loss && !(await askToConfirmLoss(TITLE, `存在待上传、草稿数据是否清除缓存数据吗？\n${loss}`))) return
  await clearInTurn(({ status }) => {
    shell.toast(status === 0 ? '已清除所有缓存' : '清除缓存时发生未知错误，请反馈问题')
    if (status === 0) NativeUtil.triggerIn('needHandle', EventUtil.ENUMS.REFRESH_LIST)
  })
}
