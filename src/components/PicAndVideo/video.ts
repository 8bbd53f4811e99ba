import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { downloadedFile } from '@/native/transfers'
import { fetchFile, openStored } from '@/services/openFile'
import { Utils } from '@/utils'

/** The phone's copy of a video of the web, which is fetched once. */
async function fetchVideo(address: string) {
  const path = downloadedFile(address)
  return (await shell.files.exists(path)) ? path : fetchFile(address, '正在加载中...')
}

export async function openVideo(source: string) {
  const path = source.startsWith('http') ? await fetchVideo(source) : NativeUtil.transformUriToPlusAbsolute(source)
  if (path === null) return
  if (!path) return shell.toast('加载失败')
  await openStored(path, Utils.decodePathFileInfo(source).fullName)
}
