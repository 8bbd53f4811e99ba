import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { pagePath } from '@/app/pagePath'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { currentProject } from '@/services/projects'
import { clearAllCache, unsentWork } from '@/sync/clearing'
import { Utils } from '@/utils'

const TITLE = '清除数据缓存'
const CONFIRMED = 1

const agrees = async (question: string) =>
  await NativeUI.showDialog(TITLE, question, ['取消', '确定']) === CONFIRMED

/** What would be lost; nothing when all of it is known to be on the server. */
async function findLoss(): Promise<string> {
  try {
    const unsent = await unsentWork(false)
    return unsent ? `本机有${unsent}项还没有上传，清除后无法恢复。` : ''
  } catch (error) {
    Utils.showErrorTips(error, pagePath())
    return '本机数据没能全部读取，可能还有没上传的工作，清除后无法恢复。'
  }
}

/** Removes the business data, once the user knows what is lost with them. */
export async function clearCache(): Promise<void> {
  if (!await agrees('确定清除所有缓存数据吗？')) return
  const loss = await findLoss()
  if (loss && !await agrees(`存在待上传、草稿数据是否清除缓存数据吗？\n${loss}`)) return
  const waiting = NativeUI.showWaiting('正在清除缓存...', false)
  const project = currentProject()
  await clearAllCache(({ status }) => {
    // The user goes on in the same project, whose data come anew.
    if (project) NativeUtil.triggerIn('index', 'select_project', { item: { ...project } })
    shell.toast(status === 0 ? '已清除所有缓存' : '清除缓存时发生未知错误，请反馈问题')
    if (status === 0) NativeUtil.triggerIn('needHandle', EventUtil.ENUMS.REFRESH_LIST)
  })
  await waiting.close()
}
