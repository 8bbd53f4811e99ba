import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { downloadedFile } from '@/native/transfers'
import { NativeUI } from '@/native/ui'
import { openStored } from '@/services/openFile'
import { Utils } from '@/utils'

/** The phone's copy of a video of the web, which is fetched once. */
async function fetchVideo(address: string): Promise<string | undefined> {
  const path = downloadedFile(address)
  if (await shell.files.exists(path)) return path
  const waiting = NativeUI.showWaiting('正在加载中...')
  const { success } = await NativeUtil.downloadFile(address).finally(waiting.close)
  return success[0]?.file
}

export async function openVideo(source: string) {
  const path = source.startsWith('http') ? await fetchVideo(source) : NativeUtil.transformUriToPlusAbsolute(source)
  if (!path) return shell.toast('加载失败')
  await openStored(path, Utils.decodePathFileInfo(source).fullName)
}
