import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { downloadedFilePath } from '@/native/transfers'
import { downloadWithWaitingLayer, openStoredFile } from '@/services/openFile'
import { Utils } from '@/utils'

/** Returns the path of the phone's copy of an online video. Downloads the video if there is none. */
async function fetchVideo(address: string) {
  const path = downloadedFilePath(address)
  return (await shell.files.exists(path)) ? path : downloadWithWaitingLayer(address, '正在加载中...')
}

export async function openVideo(source: string) {
  const path = source.startsWith('http') ? await fetchVideo(source) : NativeUtil.transformUriToPlusAbsolute(source)
  if (path === null) return
  if (!path) return shell.toast('加载失败')
  await openStoredFile(path, Utils.decodePathFileInfo(source).fullName)
}
