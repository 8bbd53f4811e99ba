import { shell } from '@shell'
import { pagePath } from '@/app/pagePath'
import { choose } from '@/components/choose'
import { openPictures } from '@/components/openFile'
import { NConfig } from '@/config/native'
import { NativeUtil } from '@/native'
import { forgetPhoto } from '@/native/photos/held'
import { type CapturedPicture, type PhotoRecord, THUMBNAIL_SETTINGS } from '@/native/photos/records'
import { isCancelled } from '@/native/photos/saving'
import { NativeUI, type WaitingHandle } from '@/native/ui'
import { hash, Utils } from '@/utils'
import { editPhoto, withDrawing } from './editor'
import { type GridPhoto, shownLayers } from './photos'

export interface PhotoOptions {
  /** The owner's list, which is changed in place. */
  photos: () => GridPhoto[]
  /** How many more it may hold. */
  room: () => number
  /** Fields by which the list tells where a photo comes from. */
  mark: (origin: 'camera' | 'album') => Partial<GridPhoto>
  /** What becomes of a new camera photo: its time and name are stamped onto it, or the user draws on it first. */
  treatment: () => 'none' | 'stamp' | 'edit'
  changed: () => void
}

/** The camera and the gallery have said what went wrong; one that was left again needs no word. */
function noteFailure(error: unknown) {
  if (!isCancelled(error)) Utils.showErrorTips(error, pagePath())
}

async function thumbnailOf(path: string): Promise<string> {
  const dst = `${NConfig.THUMBNAIL_PATH}${hash(path)}.jpg`
  const thumbnail = await NativeUtil.compressImage(path, { ...THUMBNAIL_SETTINGS, dst, overwrite: true }).catch(noteFailure)
  // The photo is worth more than its thumbnail: without one the tile shows the photo itself.
  return thumbnail?.target ?? path
}

/** Fills in the stamps that photos still lack. What can't be made now is made when the photo is sent. */
export async function completePhotos(photos: readonly GridPhoto[]) {
  await Promise.all(photos.map(async (photo) => {
    if (photo.source) Object.assign(photo, await NativeUtil.completePhoto(photo as PhotoRecord))
  }))
}

/** The ways by which photos come into a list, are drawn on and shown. */
export function usePhotoAdding({ photos, room, mark, treatment, changed }: PhotoOptions) {
  /** The photo stands in the list before anything else happens to it, so that the form's draft holds it. */
  function enter(photo: GridPhoto): GridPhoto {
    photos().push({ thumb: photo.source, ...photo, ...mark('camera') })
    return photos().at(-1)!
  }
  const enterUnstamped = ({ target, taken }: CapturedPicture) => enter({ source: target, foreground: '', taken })

  function replace(photo: GridPhoto, ...successor: GridPhoto[]) {
    const place = photos().indexOf(photo)
    if (place < 0) return
    photos().splice(place, 1, ...successor)
    changed()
  }

  async function putStamped(picture: CapturedPicture, waiting: WaitingHandle) {
    waiting.setText('正在生成图片，请稍候...')
    await completePhotos([enterUnstamped(picture)]).catch((error: Error) => {
      noteFailure(error)
      shell.toast(`照片已保存，水印稍后生成：${error.message}`)
    })
    changed()
  }

  async function putDrawn(picture: CapturedPicture, waiting: WaitingHandle) {
    const photo = enterUnstamped(picture)
    void waiting.close()
    const drawn = await editPhoto(photo, true)
    if (drawn) return replace(photo, withDrawing(photo, drawn))
    forgetPhoto(picture.target)
    replace(photo)
  }

  async function putPlain(picture: CapturedPicture) {
    const photo = enter({ ...picture, source: picture.target })
    photo.thumb = await thumbnailOf(picture.target)
    changed()
  }

  const putTreated = { none: putPlain, stamp: putStamped, edit: putDrawn }

  async function takePhoto() {
    const waiting = NativeUI.showWaiting()
    try {
      const picture = await NativeUtil.openCamera()
      await putTreated[treatment()](picture, waiting)
    } catch (error) {
      noteFailure(error)
    } finally {
      void waiting.close()
    }
  }

  async function choosePhotos() {
    const waiting = NativeUI.showWaiting()
    try {
      const pictures = await NativeUtil.OpenAlbum(true, room())
      if (!pictures.length) return
      photos().push(...pictures.map((picture) => ({ ...picture, ...mark('album') })))
      changed()
    } catch (error) {
      noteFailure(error)
    } finally {
      void waiting.close()
    }
  }

  async function chooseAppPhotos() {
    const chosen = await choose<GridPhoto[]>('photos', { onlySelect: true, maxLength: room() })
    if (chosen) photos().push(...chosen)
  }

  async function edit(photo: GridPhoto) {
    const drawn = await editPhoto(photo)
    if (drawn) replace(photo, withDrawing(photo, drawn))
  }

  return { takePhoto, choosePhotos, chooseAppPhotos, edit }
}

/** Opens the picture page at one of the pictures. */
export function showPictures(pictures: readonly GridPhoto[], index: number, withNames = false) {
  openPictures(pictures.map(shownLayers), { index, watermar: withNames || undefined }, 'imgList')
}
