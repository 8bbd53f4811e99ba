import { shell } from '@shell'
import { DBUtils } from '@/db'
import { Utils } from '@/utils'
import { NativeUI } from '../ui'
import { whileHeld } from '../ui/waiting'
import { openCamera } from './camera'
import { dropPhoto, forgetPhoto, type HeldPhoto, heldPhotos, holdPhoto } from './held'
import { namedFiles } from './owners'
import { uniqueName } from './paths'
import { PICTURE_SETTINGS, type PhotoRecord, type Taking } from './records'
import { saveWithRetries, spokenReason } from './saving'
import { stampPicture } from './watermark'

export const ALBUM_TABLE = 't_photos'
export const ALBUM_FOLDER = '_doc/photos/'

type AlbumPhoto = PhotoRecord & Required<Pick<PhotoRecord, 'CreateTime' | 'IsHold'>>

const { sql } = DBUtils

/** The time identifies the photo, and a clock that was set back could bring an earlier one again. */
async function freeTime(time: number): Promise<number> {
  const taken = await sql.select(ALBUM_TABLE, { CreateTime: time })
  return taken.length ? freeTime(time + 1) : time
}

async function enterPhoto(source: string, taken?: Taking): Promise<AlbumPhoto> {
  const CreateTime = await freeTime(taken?.time ?? Date.now())
  const photo = { source, foreground: '', thumb: '', CreateTime, IsHold: false, taken }
  await DBUtils.saveRecords(ALBUM_TABLE, 'CreateTime', photo)
  return photo
}

/**
 * Makes the layers that a photo still lacks because the phone was stopped or full when it was taken. Whoever shows or
 * sends such a photo passes it through here first. Outside the album a photo is owed its stamp while its `foreground`
 * is an empty text; its `place` in its list goes into the names of the layers.
 */
export async function completePhoto<Photo extends PhotoRecord>(photo: Photo, place?: number): Promise<Photo> {
  const { CreateTime, taken } = photo
  if (!CreateTime && taken && photo.foreground === '') {
    return { ...photo, ...(await stampPicture(photo.source, taken, { stampOnly: true, place })) }
  }
  if (!CreateTime || (photo.foreground && photo.thumb)) return photo
  return shell.exclusive(`photo ${CreateTime}`, async () => {
    const [row] = await sql.select<PhotoRecord>(ALBUM_TABLE, { CreateTime })
    if (row?.foreground && row.thumb) return { ...photo, foreground: row.foreground, thumb: row.thumb }
    const layers = await stampPicture(photo.source, photo.taken, { folder: ALBUM_FOLDER })
    if (row) await sql.update(ALBUM_TABLE, layers, { CreateTime })
    return { ...photo, ...layers }
  })
}

/** Takes a photo into the app's album. Once it stands there, nothing that follows can lose it. */
export async function addPhoto(): Promise<PhotoRecord> {
  // Older browsers don't tell that the camera was left again.
  const waiting = NativeUI.showWaiting()
  try {
    const { target, taken } = await openCamera({}, ALBUM_FOLDER)
    waiting.setText('正在生成图片，请稍候...')
    return await whileHeld(async () => {
      const photo = await saveWithRetries('照片', () => enterPhoto(target, taken))
      return completePhoto(photo).catch((error: Error) => {
        shell.toast(`照片已保存，水印稍后生成：${spokenReason(error)}`)
        return photo
      })
    })
  } finally {
    void waiting.close()
  }
}

/** Answers whether it is one more photo of the album. */
async function rescuePhoto({ source, taken }: HeldPhoto, named: Set<string>): Promise<boolean> {
  if (named.has(source) || !(await shell.files.exists(source))) return false
  const path = `${ALBUM_FOLDER}${uniqueName()}.jpg`
  await shell.media.draw([source], [{ ...PICTURE_SETTINGS, path }])
  await enterPhoto(path, taken)
  await dropPhoto(source)
  return true
}

/** The album has its own already. */
const outsideAlbum = (photos: readonly Partial<PhotoRecord>[]): HeldPhoto[] =>
  photos.flatMap(({ source, target, CreateTime, taken }) => {
    const path = source ?? target
    return CreateTime || !path ? [] : { source: path, taken }
  })

/** Photos of a form that it doesn't send any more, and that nobody has elsewhere. */
export async function movePhotosToAlbum(photos: readonly Partial<PhotoRecord>[]): Promise<void> {
  for (const photo of outsideAlbum(photos)) {
    await rescuePhoto(photo, new Set()).catch((error: unknown) => {
      // One that nobody can look at holds back neither the others nor the end of its record.
      if ((error as Error).name !== 'EncodingError') throw error
    })
  }
}

/** Photos that a draft may name again: where none does at the next start, the album takes them in. */
export function holdPhotos(photos: readonly Partial<PhotoRecord>[]): void {
  for (const photo of outsideAlbum(photos)) {
    forgetPhoto(photo.source)
    holdPhoto(photo)
  }
}

/**
 * Takes photos into the album that no draft held yet when the phone stopped under their page. Answers how many. One
 * that finds no room is tried again at the next start.
 */
export async function rescuePhotos(): Promise<number> {
  const photos = heldPhotos()
  if (!photos.length) return 0
  const named = await namedFiles()
  let count = 0
  for (const photo of photos) {
    // A picture that is too large for the phone stops it once more, but not at every start.
    forgetPhoto(photo.source)
    try {
      if (await rescuePhoto(photo, named)) count++
    } catch (error) {
      Utils.showErrorTips(error, 'rescuePhotos')
      if ((error as Error).name === 'EncodingError') await dropPhoto(photo.source)
      else holdPhoto(photo)
    }
  }
  return count
}
