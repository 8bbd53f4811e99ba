import { shell } from '@shell'
import { DBUtils } from '@/db'
import { logHandledError } from '@/utils'
import { NativeUI } from '../ui'
import { runUnderLockedWaitingLayer } from '../ui/waiting'
import { openCamera } from './camera'
import { deleteUnsavedPhoto, forgetUnsavedPhoto, type UnsavedPhoto, readUnsavedPhotos, noteUnsavedPhoto } from './held'
import { readFilesInUse } from './owners'
import { createFileName } from './paths'
import { PICTURE_SETTINGS, type PhotoRecord, type PhotoOrigin } from './records'
import { saveWithRetries, errorTextForUser } from './saving'
import { savePhotoLayers } from './watermark'

export const ALBUM_TABLE = 't_photos'
export const ALBUM_FOLDER = '_doc/photos/'

type AlbumPhoto = PhotoRecord & Required<Pick<PhotoRecord, 'CreateTime' | 'IsHold'>>

const { sql } = DBUtils

/**
 * Returns `time`, or the next ms at which no photo of the album was taken: the time identifies a photo, and a clock
 * that is set back shows the same time twice.
 */
async function freeTime(time: number): Promise<number> {
  const taken = await sql.select(ALBUM_TABLE, { CreateTime: time })
  return taken.length ? freeTime(time + 1) : time
}

async function enterPhoto(source: string, taken?: PhotoOrigin): Promise<AlbumPhoto> {
  const CreateTime = await freeTime(taken?.time ?? Date.now())
  const photo = { source, foreground: '', thumb: '', CreateTime, IsHold: false, taken }
  await DBUtils.saveRecords(ALBUM_TABLE, 'CreateTime', photo)
  return photo
}

/**
 * Adds the stamp and the thumbnail that a photo lacks, for example because the phone was full when it was taken. Call
 * it before a photo is shown or sent. Outside the album, an empty `foreground` means that the stamp is missing;
 * `place`, the index of the photo in its list, becomes part of the file names.
 */
export async function addMissingPhotoLayers<Photo extends PhotoRecord>(photo: Photo, place?: number): Promise<Photo> {
  const { CreateTime, taken } = photo
  if (!CreateTime && taken && photo.foreground === '') {
    return { ...photo, ...(await savePhotoLayers(photo.source, taken, { stampOnly: true, place })) }
  }
  if (!CreateTime || (photo.foreground && photo.thumb)) return photo
  return shell.runExclusively(`photo ${CreateTime}`, async () => {
    const [row] = await sql.select<PhotoRecord>(ALBUM_TABLE, { CreateTime })
    if (row?.foreground && row.thumb) return { ...photo, foreground: row.foreground, thumb: row.thumb }
    const layers = await savePhotoLayers(photo.source, photo.taken, { folder: ALBUM_FOLDER })
    if (row) await sql.update(ALBUM_TABLE, layers, { CreateTime })
    return { ...photo, ...layers }
  })
}

/**
 * Takes a picture with the camera and saves it in the app's album. If its stamp can't be drawn then, the photo is saved
 * all the same.
 */
export async function addPhoto(): Promise<PhotoRecord> {
  // The user can close this layer: older browsers don't report that he has left the camera without a picture.
  const waiting = NativeUI.showWaiting()
  try {
    const { target, taken } = await openCamera({}, ALBUM_FOLDER)
    waiting.setText('正在生成图片，请稍候...')
    return await runUnderLockedWaitingLayer(async () => {
      const photo = await saveWithRetries('照片', () => enterPhoto(target, taken))
      return addMissingPhotoLayers(photo).catch((error: Error) => {
        shell.toast(`照片已保存，水印稍后生成：${errorTextForUser(error)}`)
        return photo
      })
    })
  } finally {
    void waiting.close()
  }
}

/** Moves a photo into the album; false when its path is among `named`, or its file is gone. */
async function rescuePhoto({ source, taken }: UnsavedPhoto, named: Set<string>): Promise<boolean> {
  if (named.has(source) || !(await shell.files.exists(source))) return false
  const path = `${ALBUM_FOLDER}${createFileName()}.jpg`
  await shell.media.composePictures([source], [{ ...PICTURE_SETTINGS, path }])
  await enterPhoto(path, taken)
  await deleteUnsavedPhoto(source)
  return true
}

/** The photos that aren't in the album yet: those of the album have a `CreateTime`. */
const outsideAlbum = (photos: readonly Partial<PhotoRecord>[]): UnsavedPhoto[] =>
  photos.flatMap(({ source, target, CreateTime, taken }) => {
    const path = source ?? target
    return CreateTime || !path ? [] : { source: path, taken }
  })

/** Saves photos in the app's album when their form no longer sends them. */
export async function movePhotosToAlbum(photos: readonly Partial<PhotoRecord>[]): Promise<void> {
  for (const photo of outsideAlbum(photos)) {
    await rescuePhoto(photo, new Set()).catch((error: unknown) => {
      // Skips a damaged picture: it must not stop the other photos, nor the deletion of their record.
      if ((error as Error).name !== 'EncodingError') throw error
    })
  }
}

/** Notes photos for the next start, which moves them into the album unless a draft or a queue names them by then. */
export function noteUnsavedPhotos(photos: readonly Partial<PhotoRecord>[]): void {
  for (const photo of outsideAlbum(photos)) {
    forgetUnsavedPhoto(photo.source)
    noteUnsavedPhoto(photo)
  }
}

/**
 * Saves photos in the album that were in no draft or queue when the phone stopped, and returns their number. If the
 * phone is full, the next start tries again.
 */
export async function moveUnsavedPhotosToAlbum(): Promise<number> {
  const photos = readUnsavedPhotos()
  if (!photos.length) return 0
  const named = await readFilesInUse()
  let count = 0
  for (const photo of photos) {
    // Removes the note first: a picture so large that it crashes the phone must not do so at every start.
    forgetUnsavedPhoto(photo.source)
    try {
      if (await rescuePhoto(photo, named)) count++
    } catch (error) {
      logHandledError(error, 'rescuePhotos')
      if ((error as Error).name === 'EncodingError') await deleteUnsavedPhoto(photo.source)
      else noteUnsavedPhoto(photo)
    }
  }
  return count
}
