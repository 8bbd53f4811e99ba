import { choose } from '@/components/choose'
import { NativeUtil } from '@/native'
import type { Taking } from '@/native/photos/records'
import type { GridPhoto } from './photos'

const REQUEST_KEY = 'editImgSession'

/** What the editor draws on. */
export interface EditRequest {
  source: string
  /** Earlier drawings, which stay under the new ones. */
  foreground?: string
  /** Stamped onto the photo; a photo of unknown time gets no stamp. */
  taken?: Taking
  /** The photo belongs to the app's album, which keeps what is drawn. */
  CreateTime?: number
  /** It was just taken, and is lost when the editor is left without a result. */
  isNew?: boolean
}

export interface EditedPhoto {
  source: string
  foreground: string
  thumb: string
}

/** Lets the user draw on a photo; null when he leaves without a result. The photo's own file never changes. */
export function editPhoto(photo: GridPhoto, isNew = false): Promise<EditedPhoto | null> {
  const { source, target, foreground, taken, CreateTime } = photo
  const request: EditRequest = {
    source: source || target || '',
    foreground,
    taken: taken ?? (CreateTime ? { time: CreateTime, name: '' } : undefined),
    CreateTime,
    isNew,
  }
  NativeUtil.session(REQUEST_KEY, request)
  return choose<EditedPhoto>('cameraDoodle', { key: REQUEST_KEY })
}

/** The whole picture is now the photo with its layer: addresses of the photo alone no longer show it. */
export function withDrawing(photo: GridPhoto, { source, foreground, thumb }: EditedPhoto): GridPhoto {
  const { CreateTime, IsHold, taken, camera, category, label } = photo
  return { CreateTime, IsHold, taken, camera, category, label, source, foreground, thumb }
}
