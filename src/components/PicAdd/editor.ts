import { chooseDespiteOpenChooser } from '@/components/choose'
import { NativeUtil } from '@/native'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { PhotoOrigin } from '@/native/photos/records'
import type { PathInfo } from '@/utils/addresses'

/** The request of a page that opens the editor. */
export interface PhotoEditRequest {
  /** Session key under which the editor stores its result. */
  key: string
  /** Path of the photo, and of the earlier drawing over it, if there is one. */
  src: string[]
  /** Identifies a photo of the app's album; empty for other photos. */
  CreateTime?: number | ''
  /** Folder in which the drawing is saved, with a slash at its end. */
  savePath?: string
  /** Time and name for the photo's stamp. Null if they are unknown: the photo then gets no stamp. */
  taken?: PhotoOrigin | null
}

/** One of the three files that the editor returns: the photo, the drawing over it, and a thumbnail of both. */
export interface EditedFile {
  target: string
  msg: PathInfo
  width?: number
  height?: number
}

export interface EditedPhoto {
  source: string
  foreground: string
  thumb: string
}

/** The session keys and the event by which the editor and the page that opens it exchange request and result. */
export interface PhotoEditorKeys {
  request: string
  answer: string
  event: string
  /** Route path to which the editor sends its result. Default: that of the page that opens it. */
  path?: string
}

/** Stores a value as a JSON text, which the session storage encodes once more: its readers decode it twice. */
export const storeSessionJsonText = (key: string, value: unknown) => {
  NativeUtil.session(key, JSON.stringify(value))
}

export function readSessionJsonText<T>(key: string): T | null {
  const text = NativeUtil.session<string>(key)
  return text ? (JSON.parse(text) as T) : null
}

/** Lets the user draw on a photo. Returns null if he leaves the editor without a drawing. */
export async function openPhotoEditor(
  request: Omit<PhotoEditRequest, 'key'>,
  { request: key, answer, event, path }: PhotoEditorKeys,
  onlyEditWatermar = false,
): Promise<EditedPhoto | null> {
  storeSessionJsonText(key, { key: answer, ...request })
  NativeUtil.session(answer, null)
  await chooseDespiteOpenChooser('cameraDoodle', { key, onlyEditWatermar, ...(path && { path }) }, event)
  const files = readSessionJsonText<EditedFile[]>(answer)
  NativeUtil.session(answer, null)
  if (!files) return null
  const [source, foreground, thumb] = files.map(({ target }) => target) as [string, string, string]
  return { source, foreground, thumb }
}

/** Returns the paths of the photo and of the drawing over it, if there is one. */
export const photoLayerPaths = ({ source, target, foreground }: GridPhoto) =>
  [source || target, foreground].filter((layer) => layer) as string[]

/**
 * Returns the photo with its new drawing. Drops fields such as `path` and `original`: these addresses show the photo
 * without the drawing.
 */
export function photoWithNewDrawing(photo: GridPhoto, { source, foreground, thumb }: EditedPhoto): GridPhoto {
  const { CreateTime, IsHold, taken, camera, category, label } = photo
  return { CreateTime, IsHold, taken, camera, category, label, source, foreground, thumb }
}
