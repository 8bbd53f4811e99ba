import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { choose, isChoosing } from '@/components/choose'
import { NConfig } from '@/config/native'
import { NativeUtil } from '@/native'
import { ALBUM_FOLDER } from '@/native/photos/album'
import { type GridPhoto, isOnPhone, shownLayers } from '@/native/photos/gridPhotos'
import { forgetPhoto } from '@/native/photos/held'
import { type CapturedPicture, type PhotoRecord, THUMBNAIL_SETTINGS } from '@/native/photos/records'
import { isCancelled, spokenReason } from '@/native/photos/saving'
import { NativeUI, type WaitingHandle } from '@/native/ui'
import { forOneTap, whileWanted } from '@/native/waiting'
import { openPictures } from '@/services/openFile'
import { hash } from '@/utils'
import { UserError } from '@/utils/userError'
import { type EditorNames, layersOf, openEditor, withDrawing } from './editor'

const SELECT_APP_PHOTO_CALL_KEY = '_p_i_s_a_p_c_k_'
const EDITOR: EditorNames = { request: 'editImgSession', answer: 'selectData', event: '_change_img_call' }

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
  /** Photos of the app's album were chosen: most pages read their own list, and need no word of it. */
  picked?: () => void
  /** The page's route path, where answers go to another one than the phone names. */
  pagePath?: () => string
  /** Where the editor leaves its answer. */
  answerKey?: string
}

/** The camera and the gallery have said what went wrong; one that was left again needs no word. */
function noteFailure(error: unknown, line?: string) {
  if (!isCancelled(error)) logFailure(error, line)
}

async function thumbnailOf(path: string): Promise<string> {
  const dst = `${NConfig.THUMBNAIL_PATH}${hash(path)}.jpg`
  const thumbnail = await NativeUtil.compressImage(path, { ...THUMBNAIL_SETTINGS, dst, overwrite: true }).catch(
    noteFailure,
  )
  // The photo is worth more than its thumbnail: without one the tile shows the photo itself.
  return thumbnail?.target ?? path
}

async function complete(photo: GridPhoto, place: number) {
  if (photo.source) Object.assign(photo, await NativeUtil.completePhoto(photo as PhotoRecord, place))
}

/** Fills in the stamps that photos still lack. What can't be made now is made when the photo is sent. */
export const completePhotos = (photos: readonly GridPhoto[]) => Promise.all(photos.map(complete))

/** What is drawn lies over a file of the phone. */
async function fetched(photo: GridPhoto): Promise<GridPhoto> {
  const shown: { source?: string } = {}
  await NativeUtil.bindImageSoure(shown, 'source', photo.target, false, '', photo.target)
  if (!shown.source) throw new UserError('照片没有下载成功，请检查网络后重试')
  return { source: shell.media.pathOf(shown.source) }
}

/** The ways by which photos come into a list, are drawn on and shown. */
export function usePhotoAdding(options: PhotoOptions) {
  const {
    photos,
    room,
    mark,
    treatment,
    changed,
    pagePath: path = () => '',
    answerKey: answer = EDITOR.answer,
  } = options

  /** A photo of the album keeps what is drawn on it there. */
  function draw(photo: GridPhoto) {
    const { taken, CreateTime = '' } = photo
    return openEditor(
      {
        src: layersOf(photo),
        taken: taken ?? null,
        CreateTime,
        savePath: CreateTime ? ALBUM_FOLDER : '',
      },
      { ...EDITOR, answer, path: path() },
      treatment() === 'stamp',
    )
  }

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
    if (successor.length) changed()
  }

  async function putStamped(picture: CapturedPicture, waiting: WaitingHandle) {
    waiting.setText('正在生成图片，请稍候...')
    const photo = enterUnstamped(picture)
    await complete(photo, photos().length - 1).catch((error: Error) => {
      noteFailure(error, '280')
      shell.toast('生成图片异常')
      shell.toast(`照片已保存，水印稍后生成：${spokenReason(error)}`)
    })
    changed()
  }

  async function putDrawn(picture: CapturedPicture, waiting: WaitingHandle) {
    const photo = enterUnstamped(picture)
    void waiting.close()
    const drawn = await draw(photo)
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
    const query = { onlySelect: true, maxLength: room(), ...(path() && { parent: path() }) }
    const chosen = await choose<GridPhoto[]>('photos', query, SELECT_APP_PHOTO_CALL_KEY)
    if (!chosen?.length) return
    photos().push(...chosen)
    options.picked?.()
  }

  const once = forOneTap()
  /** The editor's answer names no photo: two of them open at once would share the first drawing. */
  const edit = (photo: GridPhoto) =>
    once(async () => {
      const shown = photo.isOnlineEdit ? await whileWanted(() => fetched(photo)) : photo
      if (!shown || isChoosing()) return
      const drawn = await draw(shown)
      if (drawn) replace(photo, withDrawing(photo, drawn))
    })

  return {
    takePhoto,
    choosePhotos,
    chooseAppPhotos,
    edit,
    /** Most pictures of the server can't be drawn on; they are shown. */
    canEdit: (photo: GridPhoto) => treatment() === 'edit' && (isOnPhone(photo) || photo.isOnlineEdit === true),
  }
}

/** Opens the picture page at one of the pictures. */
export function showPictures(pictures: readonly GridPhoto[], index: number, withNames = false, session = 'imgList') {
  openPictures(pictures.map(shownLayers), { index, watermar: withNames || undefined }, session)
}
