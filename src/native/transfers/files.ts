import { shell } from '@shell'
import { UploadFailure } from '@/app/objectStorage/failure'
import { NConfig } from '@/config/native'
import { hash, Utils } from '@/utils'

/** One file of an upload's answer. */
export interface UploadedFile {
  /** With its dot. */
  FileType: string
  /** With its extension. */
  FileName: string
  /** Relative to the file base or the object storage: `ApplicationEx.fillSourceHost` makes it whole. */
  Address: string
}

/** A file of the phone: its path, or a record that holds it. */
export type LocalFile = string | { url: string; name?: string }

export const pathOf = (file: LocalFile) => (typeof file === 'string' ? file : file.url)

/** Becomes part of paths and addresses, so that only letters and digits pass. */
export function fileExtension(name: string): string {
  const { fullName, type } = Utils.decodePathFileInfo(name)
  return (fullName.includes('.') && type.replace(/[^a-z0-9]/gi, '')) || 'bin'
}

/** Pages name a file by its path, or by the address under which they show it. */
export async function readLocalFile(file: LocalFile): Promise<Blob> {
  const content = await shell.files.read(shell.media.pathOf(pathOf(file)))
  if (!content) throw new UploadFailure('create upload failure. please check your upload config')
  return content
}

/** No two phones name a file alike: so nobody can make up an address whose file would take the place of another one. */
const nameFor = (address: string) => hash(`${shell.device.imei} ${address}`)

/** Where `download` and `downloadFile` keep what they fetch from an address. */
export const downloadedPicture = (address: string) => `${NConfig.DOWNLOAD_SAVE_PATH}${nameFor(address)}.jpg`
export const downloadedFile = (address: string) =>
  `${NConfig.DOWNLOAD_FILE_PATH}${nameFor(address)}.${fileExtension(address)}`
