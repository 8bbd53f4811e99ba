import { shell } from '@shell'
import { choose } from '@/components/choose'
import { openPictures } from '@/components/openFile'
import { NConfig } from '@/config/native'
import { NativeUtil } from '@/native'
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
  if (!isCancelled(error)) Utils.showErrorTips(error, location.hash)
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
  function put(...added: GridPhoto[]) {
    photos().push(...added)
    changed()
  }

  /** The photo stands in the list before it is stamped: from there on nothing can lose it. */
  async function putStamped({ target, taken }: CapturedPicture, waiting: WaitingHandle) {
    waiting.setText('正在生成图片，请稍候...')
    photos().push({ source: target, foreground: '', thumb: '', taken, ...mark('camera') })
    await completePhotos(photos().slice(-1)).catch((error: Error) => {
      noteFailure(error)
      shell.toast(`照片已保存，水印稍后生成：${error.message}`)
    })
    changed()
  }

  async function putPlain(picture: CapturedPicture, waiting: WaitingHandle) {
    const source = picture.target
    const photo = { ...picture, source, thumb: await thumbnailOf(source), ...mark('camera') }
    if (treatment() === 'none') return put(photo)
    void waiting.close()
    const drawn = await editPhoto(photo, true)
    if (drawn) put(withDrawing(photo, drawn))
  }

  async function takePhoto() {
    const waiting = NativeUI.showWaiting()
    try {
      const picture = await NativeUtil.openCamera()
      await (treatment() === 'stamp' ? putStamped : putPlain)(picture, waiting)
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
      if (pictures.length) put(...pictures.map((picture) => ({ ...picture, ...mark('album') })))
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
    const place = photos().indexOf(photo)
    if (!drawn || place < 0) return
    photos()[place] = withDrawing(photo, drawn)
    changed()
  }

  return { takePhoto, choosePhotos, chooseAppPhotos, edit }
}

/** Opens the picture page at one of the pictures. */
export function showPictures(pictures: readonly GridPhoto[], index: number, withNames = false) {
  openPictures(pictures.map(shownLayers), { index, watermar: withNames || undefined }, 'imgList')
}
