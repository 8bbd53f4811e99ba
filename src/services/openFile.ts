import { type Json, shell } from '@shell'
import { ApplicationEx } from '@/app/objectStorage'
import { NativeUtil } from '@/native'
import { askToConfirm } from '@/native/confirming'
import { downloadedFilePath, transferPercent } from '@/native/transfers'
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

/** Returns how the application shows files with this extension. Only knows extensions in small letters. */
export const fileKindOfExtension = (type = ''): FileKind => kinds[type] ?? 'other'

/**
 * Returns how the application shows the file at an address, by the text after the last dot. An address with a query is
 * "other", so that its file is downloaded.
 */
export const fileKindOfAddress = (address: string | null) => fileKindOfExtension(address?.split('.').at(-1))

/** Opens a page that shows pictures. Each picture is an address or a list of layers. */
export function openPictures(pictures: Json[], query: Record<string, QueryValue> = {}, session = PICTURES_KEY) {
  // Stores the list as JSON text, because the page parses the stored value twice.
  NativeUtil.session(session, JSON.stringify(pictures))
  NativeUtil.openPage('pictureView', { session, ...query })
}

const VIDEO = /\.(?:mp4|m4v|mov|webm|3gp)$/i

/**
 * Shows a waiting layer while it downloads a file, and returns the file's path. Returns undefined if the download
 * fails, and null for a video if the user has closed the layer meanwhile.
 */
export async function downloadWithWaitingLayer(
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

/** Adds the extension of the file to a name that lacks it: the system chooses an application by the extension. */
function withEnding(name: string, path: string): string {
  const ending = path.slice(path.lastIndexOf('.'))
  return ending === '.bin' || name.toLowerCase().endsWith(ending.toLowerCase()) ? name : name + ending
}

/** Opens a file on the phone. The application plays videos itself, and passes other files to the system. */
export async function openStoredFile(path: string, name: string) {
  if (VIDEO.test(path)) await NativeUI.showVideoMonitor(NativeUtil.transformUriToPlusLocal(path), false)
  else if (!(await shell.exportFile(path, withEnding(name, path)))) shell.toast('没有找到应用打开该类型文件')
}

async function openDownloaded(address: string, name: string) {
  const path = downloadedFilePath(address)
  if (!(await shell.files.exists(path))) {
    if (!(await askToConfirm('操作确认', '该类型不允许在线查看，是否下载？'))) return
    const fetched = await downloadWithWaitingLayer(address, '正在下载0%', (percent) => `正在下载${percent}%`)
    if (fetched === undefined) shell.toast('下载失败')
    if (!fetched) return
  }
  await openStoredFile(path, name)
}

/** Opens the file at an address from a record, in the way that fits its type. `name`: the name that the user sees. */
export async function openFile(address: string | null, name?: string) {
  if (!address) return shell.toast('下载失败')
  const whole = ApplicationEx.fillSourceHost(address)
  const kind = fileKindOfAddress(whole)
  if (kind === 'picture') openPictures([whole])
  else if (kind === 'pdf') NativeUtil.openPage('pdfVIew', { url: whole })
  else if (kind === 'office') NativeUI.showOffice(whole)
  else await openDownloaded(whole, name ?? Utils.decodePathFileInfo(address).fullName)
}
