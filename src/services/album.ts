import { shell } from '@shell'
import { checkAuthCode } from '@/app/permissions'
import { wholeRequestAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { ALBUM_FOLDER, ALBUM_TABLE } from '@/native/photos/album'
import { readFilesInUse, deleteUnusedPhoneFiles } from '@/native/photos/owners'
import type { PhotoRecord } from '@/native/photos/records'
import { logHandledError } from '@/utils'

/** A photo in the application's own album. `CreateTime` is its key. */
export type AlbumPhoto = PhotoRecord & { CreateTime: number }

const filesOf = ({ source, foreground, thumb }: Partial<PhotoRecord>) => [source, foreground, thumb]

/** Returns the photos of the album, newest first. */
export async function readAlbumPhotos(): Promise<AlbumPhoto[]> {
  const photos = await DBUtils.sql.select<AlbumPhoto>(ALBUM_TABLE, { IsHold: false })
  return photos.sort((one, other) => other.CreateTime - one.CreateTime)
}

/**
 * Deletes photos from the album. Callers can pass all photos of a sent record: photos that were never in the album are
 * ignored. Keeps files that other work on the phone still uses.
 */
export async function deletePhotos(photos: readonly Partial<PhotoRecord>[]): Promise<void> {
  const ofAlbum = photos.filter(({ CreateTime }) => CreateTime)
  if (!ofAlbum.length) return
  const times = [...new Set(ofAlbum.map(({ CreateTime }) => CreateTime!))]
  await DBUtils.sql.delete(ALBUM_TABLE, { CreateTime: times })
  await deleteUnusedPhoneFiles(ofAlbum.flatMap(filesOf))
}

/** Empties the album. Keeps files that drafts or unsent records use. Logs an error instead of throwing it. */
export async function deleteAllPhotos(): Promise<void> {
  try {
    await DBUtils.sql.delete(ALBUM_TABLE)
    await shell.files.remove(ALBUM_FOLDER, [...(await readFilesInUse())])
  } catch (error) {
    logHandledError(error, 'deleteAllPhotos')
  }
}

/** Stores what the user has drawn on a photo of the album, so that the album shows it. */
export async function saveDrawingInAlbum(
  CreateTime: number,
  layers: Required<Pick<PhotoRecord, 'foreground' | 'thumb'>>,
) {
  await DBUtils.sql.update(ALBUM_TABLE, layers, { CreateTime })
}

export const checkAuthorityCode = (code: string) => checkAuthCode(code)

/** 2: the user is choosing photos. 3: the photos are being sent. 4: the task has ended early. */
export type UploadTaskStatus = 2 | 3 | 4

/**
 * Reports what the phone does in an upload task that was opened on a computer. Returns the task: null if the server
 * doesn't know it, `Status` 4 if it has ended early.
 */
export const AppUploadFileTaskUpdateStatus = wholeRequestAction<
  { Status: number } | null,
  { PostContent: { AUFTID: string; Status: UploadTaskStatus; FileCount?: number } }
>('AppUploadFileTaskUpdateStatus')

export interface UploadedTaskFile {
  AUFTID: string
  /** 1: the photo was uploaded. 2: the upload failed. */
  Status: 1 | 2
  FileUrl: string
  FileType: string
  ObjIndex: number
}

export const AppUploadFileCreate = wholeRequestAction<
  unknown,
  { PostContent: UploadedTaskFile; saveLocalTime: string }
>('AppUploadFileCreate')
