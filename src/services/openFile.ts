import { type Json, shell } from '@shell'
import { ApplicationEx } from '@/app/objectStorage'
import { NativeUtil } from '@/native'
import { isConfirmed } from '@/native/confirming'
import { downloadedFile, transferPercent } from '@/native/transfers'
import { NativeUI } from '@/native/ui'
import { Utils } from '@/utils'
import type { QueryValue } from '@/utils/addresses'

const PICTURES_KEY = 'ImgList'

export type FileKind = 'picture' | 'pdf' | 'office' | 'other'

const kinds: Record<string, FileKind> = {
  ...Object.fromEntries(['jpg', 'jpeg', 'png'].map((type) => [type, 'picture'])),
  ...Object.fromEntries(['doc', 'xls', 'ppt', 'csv', 'docx', 'xlsx', 'pptx'].map((type) => [type, 'office'])),
  pdf: 'pdf',
}

/** How the application shows files of this type, in which case counts. */
export const kindOfType = (type = ''): FileKind => kinds[type] ?? 'other'

/** By what stands behind the last point of an address. A query belongs to it: whoever adds one means a download. */
export const kindByEnd = (address: string | null) => kindOfType(address?.split('.').at(-1))

/** Shows pictures, each an address or a list of layers, on a page of their own. */
export function openPictures(pictures: Json[], query: Record<string, QueryValue> = {}, session = PICTURES_KEY) {
  // The page parses the stored value twice.
  NativeUtil.session(session, JSON.stringify(pictures))
  NativeUtil.openPage('pictureView', { session, ...query })
}

const VIDEO = /\.(?:mp4|m4v|mov|webm|3gp)$/i

/**
 * Fetches a file under a waiting layer; undefined where it doesn't come. Null for a film whose user has put the layer away:
 * it would cover what he does by now, and the next tap has it at once.
 */
export async function fetchFile(
  address: string,
  text: string,
  textOf?: (percent: number) => string,
): Promise<string | null | undefined> {
  const waiting = NativeUI.showWaiting(text)
  let isAwaited = true
  waiting.onClose(() => {
    isAwaited = false
  })
  try {
    const {
      success: [file],
    } = await NativeUtil.downloadFile(address, (progress) => {
      if (textOf) waiting.setText(textOf(transferPercent(progress)))
    })
    return file && !isAwaited && VIDEO.test(file.file) ? null : file?.file
  } finally {
    await waiting.close()
  }
}

/** The system goes by the ending, which the name that somebody has given may lack. */
function withEnding(name: string, path: string): string {
  const ending = path.slice(path.lastIndexOf('.'))
  return ending === '.bin' || name.toLowerCase().endsWith(ending.toLowerCase()) ? name : name + ending
}

/** Opens a file of the phone: videos play here, the system takes all others. */
export async function openStored(path: string, name: string) {
  if (VIDEO.test(path)) await NativeUI.showVideoMonitor(NativeUtil.transformUriToPlusLocal(path), false)
  else if (!(await shell.handOver(path, withEnding(name, path)))) shell.toast('没有找到应用打开该类型文件')
}

async function openDownloaded(address: string, name: string) {
  const path = downloadedFile(address)
  if (!(await shell.files.exists(path))) {
    if (!(await isConfirmed('操作确认', '该类型不允许在线查看，是否下载？'))) return
    const fetched = await fetchFile(address, '正在下载0%', (percent) => `正在下载${percent}%`)
    if (fetched === undefined) shell.toast('下载失败')
    if (!fetched) return
  }
  await openStored(path, name)
}

/** Opens a file, at the address that its record holds, by its type. The name is the one that the user knows. */
export async function openFile(address: string | null, name?: string) {
  if (!address) return shell.toast('下载失败')
  const whole = ApplicationEx.fillSourceHost(address)
  const kind = kindByEnd(whole)
  if (kind === 'picture') openPictures([whole])
  else if (kind === 'pdf') NativeUtil.openPage('pdfVIew', { url: whole })
  else if (kind === 'office') NativeUI.showOffice(whole)
  else await openDownloaded(whole, name ?? Utils.decodePathFileInfo(address).fullName)
}
