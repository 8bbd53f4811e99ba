import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { choose, isChooserOpen } from '@/components/choose'
import { NConfig } from '@/config/native'
import { NativeUtil } from '@/native'
import { ALBUM_FOLDER } from '@/native/photos/album'
import { type GridPhoto, isPhotoOnPhone, fullPictureLayers } from '@/native/photos/gridPhotos'
import { type CapturedPicture, type PhotoRecord, THUMBNAIL_SETTINGS } from '@/native/photos/records'
import { isCancelledError, errorTextForUser } from '@/native/photos/saving'
import { NativeUI, type WaitingHandle } from '@/native/ui'
import { createTapGuard, runUntilDismissed } from '@/native/waiting'
import { openPictures } from '@/services/openFile'
import { hash } from '@/utils'
import { UserError } from '@/utils/userError'
import { type PhotoEditorKeys, photoLayerPaths, openPhotoEditor, photoWithNewDrawing } from './editor'

const SELECT_APP_PHOTO_CALL_KEY = '_p_i_s_a_p_c_k_'
const EDITOR: PhotoEditorKeys = { request: 'editImgSession', answer: 'selectData', event: '_change_img_call' }

export interface PhotoAddingOptions {
  /** Returns the page's list of photos. The list itself is changed, not replaced. */
  photos: () => GridPhoto[]
  /** Returns how many more photos the list may hold. */
  remainingRoom: () => number
  /** Returns fields that are added to a new photo, to tell where it comes from. */
  originFields: (origin: 'camera' | 'album') => Partial<GridPhoto>
  /**
   * Returns what happens to a new camera photo: "stamp" draws its time and the user's name on it, "edit" opens it in
   * the editor.
   */
  cameraPhotoTreatment: () => 'none' | 'stamp' | 'edit'
  changed: () => void
  /** Called when photos from the app's album were added. `changed` isn't called for them. */
  onAppPhotosAdded?: () => void
  /** Returns the route path to which the editor and the app's album send their result. Default: the page's own. */
  pagePath?: () => string
  /** Session key under which the editor stores its result. */
  answerKey?: string
}

/** Logs a failure, unless the user has only cancelled. */
function noteFailure(error: unknown, line?: string) {
  if (!isCancelledError(error)) logFailure(error, line)
}

async function thumbnailOf(path: string): Promise<string> {
  const dst = `${NConfig.THUMBNAIL_PATH}${hash(path)}.jpg`
  const thumbnail = await NativeUtil.compressImage(path, { ...THUMBNAIL_SETTINGS, dst, overwrite: true }).catch(
    noteFailure,
  )
  // If no thumbnail could be made, the tile shows the photo itself.
  return thumbnail?.target ?? path
}

async function complete(photo: GridPhoto, place: number) {
  if (photo.source) Object.assign(photo, await NativeUtil.completePhoto(photo as PhotoRecord, place))
}

/** Draws the missing stamps of the photos. Rejects if one can't be drawn: it is then drawn when the photo is sent. */
export const drawMissingPhotoStamps = (photos: readonly GridPhoto[]) => Promise.all(photos.map(complete))

/** Downloads a picture from the server: the editor can only draw on files of the phone. */
async function fetched(photo: GridPhoto): Promise<GridPhoto> {
  const shown: { source?: string } = {}
  await NativeUtil.bindImageSoure(shown, 'source', photo.target, false, '', photo.target)
  if (!shown.source) throw new UserError('照片下载失败，请检查网络后重试')
  return { source: shell.media.phoneFilePath(shown.source) }
}

/** Adds photos to a list from the camera, the gallery and the app's album, and lets the user draw on them. */
export function usePhotoAdding(options: PhotoAddingOptions) {
  const {
    photos,
    remainingRoom,
    originFields,
    cameraPhotoTreatment,
    changed,
    pagePath = () => '',
    answerKey = EDITOR.answer,
  } = options

  /** Opens the editor. For a photo of the app's album, the drawing is saved in the album, too. */
  function draw(photo: GridPhoto) {
    const { taken, CreateTime = '' } = photo
    return openPhotoEditor(
      {
        src: photoLayerPaths(photo),
        taken: taken ?? null,
        CreateTime,
        savePath: CreateTime ? ALBUM_FOLDER : '',
      },
      { ...EDITOR, answer: answerKey, path: pagePath() },
      cameraPhotoTreatment() === 'stamp',
    )
  }

  /**
   * Adds a new photo to the list before it gets its stamp, drawing or thumbnail, so that the form's draft already
   * contains it.
   */
  function enter(photo: GridPhoto): GridPhoto {
    photos().push({ thumb: photo.source, ...photo, ...originFields('camera') })
    return photos().at(-1)!
  }
  const enterUnstamped = ({ target, taken }: CapturedPicture) => enter({ source: target, foreground: '', taken })

  function replace(photo: GridPhoto, successor: GridPhoto) {
    const place = photos().indexOf(photo)
    if (place < 0) return
    photos().splice(place, 1, successor)
    changed()
  }

  async function stamp(photo: GridPhoto) {
    await complete(photo, photos().length - 1).catch((error: Error) => {
      noteFailure(error, '280')
      shell.toast('生成图片异常')
      shell.toast(`照片已保存，水印稍后生成：${errorTextForUser(error)}`)
    })
    changed()
  }

  async function putStamped(picture: CapturedPicture, waiting: WaitingHandle) {
    waiting.setText('正在生成图片，请稍候...')
    await stamp(enterUnstamped(picture))
  }

  async function putDrawn(picture: CapturedPicture, waiting: WaitingHandle) {
    const photo = enterUnstamped(picture)
    void waiting.close()
    const drawn = await draw(photo)
    if (drawn) replace(photo, photoWithNewDrawing(photo, drawn))
    else await stamp(photo)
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
      await putTreated[cameraPhotoTreatment()](picture, waiting)
    } catch (error) {
      noteFailure(error)
    } finally {
      void waiting.close()
    }
  }

  async function choosePhotos() {
    const waiting = NativeUI.showWaiting()
    try {
      const pictures = await NativeUtil.OpenAlbum(true, remainingRoom())
      if (!pictures.length) return
      photos().push(...pictures.map((picture) => ({ ...picture, ...originFields('album') })))
      changed()
    } catch (error) {
      noteFailure(error)
    } finally {
      void waiting.close()
    }
  }

  async function chooseAppPhotos() {
    const query = { onlySelect: true, maxLength: remainingRoom(), ...(pagePath() && { parent: pagePath() }) }
    const chosen = await choose<GridPhoto[]>('photos', query, SELECT_APP_PHOTO_CALL_KEY)
    if (!chosen?.length) return
    photos().push(...chosen)
    options.onAppPhotosAdded?.()
  }

  const once = createTapGuard()
  /**
   * Opens one editor at a time. Its result doesn't name the photo: two open editors would both return the first
   * drawing.
   */
  const edit = (photo: GridPhoto) =>
    once(async () => {
      const shown = photo.isOnlineEdit ? await runUntilDismissed(() => fetched(photo)) : photo
      if (!shown || isChooserOpen()) return
      const drawn = await draw(shown)
      if (drawn) replace(photo, photoWithNewDrawing(photo, drawn))
    })

  return {
    takePhoto,
    choosePhotos,
    chooseAppPhotos,
    edit,
    /** True if the photo can be opened in the editor. Pictures of the server need `isOnlineEdit` for this. */
    canEdit: (photo: GridPhoto) =>
      cameraPhotoTreatment() === 'edit' && (isPhotoOnPhone(photo) || photo.isOnlineEdit === true),
  }
}

/** Opens the page that shows pictures in full size, starting at `index`. */
export function openPictureViewer(
  pictures: readonly GridPhoto[],
  index: number,
  withNames = false,
  session = 'imgList',
) {
  openPictures(pictures.map(fullPictureLayers), { index, watermar: withNames || undefined }, session)
}
