import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { uploadAddress, type UploadedFile } from '@/native/transfers'
import { NativeUI } from '@/native/ui'
import { findAllowedFileType } from './fileTypes'

export const MEBIBYTE = 1024 * 1024

interface Rules {
  /** Maximum file size, in bytes. */
  largest: number
  types: readonly string[]
}

async function send(file: File, { largest, types }: Rules): Promise<UploadedFile | string> {
  // Some applications hand over files that they haven't downloaded yet: these are empty.
  if (!file.size) return '文件是空的，请重新选择'
  if (file.size > largest) return '文件过大不允许上传'
  const type = await findAllowedFileType(file, types)
  if (!type) return '文件格式错误，请重新上传'
  const {
    PostContent: [uploaded],
  } = await NativeUtil.uploadFile(uploadAddress('FileUpload'), [file], type)
  return uploaded ?? '文件上传失败'
}

/** Uploads a file that the user has chosen. If that fails, shows the reason and returns null. */
export async function uploadChosenFile(file: File, rules: Rules): Promise<UploadedFile | null> {
  const waiting = NativeUI.showWaiting()
  const answer = await send(file, rules)
    .catch(() => '文件上传失败')
    .finally(() => void waiting.close())
  if (typeof answer !== 'string') return answer
  shell.toast(answer)
  return null
}
