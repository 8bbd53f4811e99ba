import { shell } from '@shell'
import { UploadFailure } from '@/app/objectStorage/failure'
import { NConfig } from '@/config/native'
import { hash, Utils } from '@/utils'

/** One file in the server's response to an upload. */
export interface UploadedFile {
  /** With its dot: ".jpg". */
  FileType: string
  /** With its extension. */
  FileName: string
  /** Without the host, which `ApplicationEx.fillSourceHost` adds. */
  Address: string
}

/** A file of the phone: its path, or an object with the path in `url`. */
export type LocalFile = string | { url: string; name?: string }

export const localFilePath = (file: LocalFile) => (typeof file === 'string' ? file : file.url)

/**
 * The extension of a file name, or "bin". Holds only letters and digits, since it becomes part of paths and addresses.
 */
export function fileExtension(name: string): string {
  const { fullName, type } = Utils.decodePathFileInfo(name)
  return (fullName.includes('.') && type.replace(/[^a-z0-9]/gi, '')) || 'bin'
}

/** Reads a file of the phone by its path, or by the address under which a page shows it. Throws when it is missing. */
export async function readLocalFile(file: LocalFile): Promise<Blob> {
  const content = await shell.files.read(shell.media.phoneFilePath(localFilePath(file)))
  if (!content) throw new UploadFailure('create upload failure. please check your upload config')
  return content
}

/** Adds the phone's id to the hash: no user can invent an address whose file would replace that of another address. */
const nameFor = (address: string) => hash(`${shell.device.imei} ${address}`)

/** The paths under which `download` and `downloadFile` save the file of an address. */
export const downloadedPicturePath = (address: string) => `${NConfig.DOWNLOAD_SAVE_PATH}${nameFor(address)}.jpg`
export const downloadedFilePath = (address: string) =>
  `${NConfig.DOWNLOAD_FILE_PATH}${nameFor(address)}.${fileExtension(address)}`
