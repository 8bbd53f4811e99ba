import { ask } from '@/components/choose'
import { NativeUtil } from '@/native'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { Taking } from '@/native/photos/records'
import type { PathInfo } from '@/utils/addresses'

/** What the editor draws on. */
export interface EditRequest {
  /** Where the session takes the answer. */
  key: string
  /** The photo, and what lies over it already. */
  src: string[]
  /** Of a photo of the app's album. */
  CreateTime?: number | ''
  /** The folder of the drawing, with its slash. */
  savePath?: string
  /** Stamped onto the photo. Null: its time is unknown, and it gets no stamp. */
  taken?: Taking | null
}

/** The answer holds three: of the photo, of the layer over it, and of their thumbnail. */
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

/** By which the editor and its opener find each other. */
export interface EditorNames {
  request: string
  answer: string
  event: string
  /** The route path of the page, where it isn't the one that the phone names. */
  path?: string
}

/** The editor's opener and the editor itself parse what they find a second time. */
export const layDown = (key: string, value: unknown) => {
  NativeUtil.session(key, JSON.stringify(value))
}

export function takeUp<T>(key: string): T | null {
  const text = NativeUtil.session<string>(key)
  return text ? (JSON.parse(text) as T) : null
}

/** Lets the user draw on a photo; null when he leaves without a result. The photo's own file never changes. */
export async function openEditor(
  request: Omit<EditRequest, 'key'>,
  { request: key, answer, event, path }: EditorNames,
  onlyEditWatermar = false,
): Promise<EditedPhoto | null> {
  layDown(key, { key: answer, ...request })
  NativeUtil.session(answer, null)
  await ask('cameraDoodle', { key, onlyEditWatermar, ...(path && { path }) }, event)
  const files = takeUp<EditedFile[]>(answer)
  NativeUtil.session(answer, null)
  if (!files) return null
  const [source, foreground, thumb] = files.map(({ target }) => target) as [string, string, string]
  return { source, foreground, thumb }
}

/** The layers of a photo, each only where there is one. */
export const layersOf = ({ source, target, foreground }: GridPhoto) =>
  [source || target, foreground].filter((layer) => layer) as string[]

/** The whole picture is now the photo with its layer: addresses of the photo alone no longer show it. */
export function withDrawing(photo: GridPhoto, { source, foreground, thumb }: EditedPhoto): GridPhoto {
  const { CreateTime, IsHold, taken, camera, category, label } = photo
  return { CreateTime, IsHold, taken, camera, category, label, source, foreground, thumb }
}
