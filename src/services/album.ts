import { shell } from '@shell'
import { checkAuthCode } from '@/app/permissions'
import { request } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { ALBUM_FOLDER, ALBUM_TABLE } from '@/native/photos/album'
import { namedFiles, releaseFiles } from '@/native/photos/owners'
import type { PhotoRecord } from '@/native/photos/records'
import { Utils } from '@/utils'

/** A photo of the app's album. */
export type AlbumPhoto = PhotoRecord & { CreateTime: number }

const filesOf = ({ source, foreground, thumb }: Partial<PhotoRecord>) => [source, foreground, thumb]

/** All photos of the album, the newest first. */
export async function albumPhotos(): Promise<AlbumPhoto[]> {
  const photos = await DBUtils.sql.select<AlbumPhoto>(ALBUM_TABLE, { IsHold: false })
  return photos.sort((one, other) => other.CreateTime - one.CreateTime)
}

/**
 * Takes photos out of the album. A business hands in its whole list once it is sent: photos that were never in the
 * album stay as they are, and so do files that other work on the phone still names.
 */
export async function deletePhotos(photos: readonly Partial<PhotoRecord>[]): Promise<void> {
  const ofAlbum = photos.filter(({ CreateTime }) => CreateTime)
  if (!ofAlbum.length) return
  const times = [...new Set(ofAlbum.map(({ CreateTime }) => CreateTime!))]
  await DBUtils.sql.delete(ALBUM_TABLE, { CreateTime: times })
  await releaseFiles(ofAlbum.flatMap(filesOf))
}

/** Empties the album. It never fails; what drafts and queues still name stays on the phone. */
export async function deleteAllPhotos(): Promise<void> {
  try {
    await DBUtils.sql.delete(ALBUM_TABLE)
    await shell.files.remove(ALBUM_FOLDER, [...(await namedFiles())])
  } catch (error) {
    Utils.showErrorTips(error, 'deleteAllPhotos')
  }
}

/** The album shows the photo with what was drawn on it. */
export async function keepDrawing(CreateTime: number, layers: Required<Pick<PhotoRecord, 'foreground' | 'thumb'>>) {
  await DBUtils.sql.update(ALBUM_TABLE, layers, { CreateTime })
}

export const checkAuthorityCode = (code: string) => checkAuthCode(code)

/** 2: the user chooses photos. 3: they are being sent. 4: ended before it was done. */
export type UploadTaskStatus = 2 | 3 | 4

/** Tells the server that the phone is at work on a task that was opened elsewhere; its answer may have ended it. */
export const AppUploadFileTaskUpdateStatus = request<
  { Status: number } | null,
  { PostContent: { AUFTID: string; Status: UploadTaskStatus; FileCount?: number } }
>('AppUploadFileTaskUpdateStatus')

export interface UploadedTaskFile {
  AUFTID: string
  /** 1: sent. 2: failed. */
  Status: 1 | 2
  FileUrl: string
  FileType: string
  ObjIndex: number
}

export const AppUploadFileCreate = request<unknown, { PostContent: UploadedTaskFile }>('AppUploadFileCreate')
