import { shell } from '@shell'
import { signedInUser } from '@/app/permissions'
import type { EditedFile, EditRequest } from '@/components/PicAdd/editor'
import { filesOfWork } from '@/native/photos/owners'
import { takingStamp, THUMBNAIL_WIDTH } from '@/native/photos/watermark'
import { keepDrawing } from '@/services/album'
import { Utils } from '@/utils'

const FOLDER = '_doc/'

function contentOf(canvas: HTMLCanvasElement): Promise<Blob> {
  return new Promise((resolve, reject) => {
    canvas.toBlob((content) => (content ? resolve(content) : reject(new Error('手机内存不足，无法处理图片'))))
  })
}

/** An earlier layer bears its stamp already; but strokes may have covered it, so a known one is stamped once more. */
function stampOf({ taken, CreateTime }: EditRequest, isOnEarlier: boolean) {
  if (taken) return takingStamp(taken)
  if (taken === null || isOnEarlier) return undefined
  return takingStamp({ time: CreateTime || Date.now(), name: signedInUser()?.UserName ?? '' })
}

const fileAt = (target: string): EditedFile => ({ target, msg: Utils.decodePathFileInfo(target) })

/**
 * What the files of a drawing are called. It takes the place of the earlier one, unless a draft or a record that waits on
 * this phone shows that: it may be about something else in the same photo, or its user may yet give up his changes.
 */
async function nameFor(photo: string, folder: string, earlier = ''): Promise<string> {
  const name = /fore_(.+)\.png$/.exec(earlier)?.[1] ?? photo
  const isKept = (await filesOfWork()).has(`${folder}fore_${name}.png`)
  return isKept ? `${photo}_${Date.now().toString(36)}` : name
}

/** Writes what was drawn, under names that derive from the photo's own. */
export async function saveDrawing(
  canvas: HTMLCanvasElement,
  request: EditRequest,
  isOnEarlier: boolean,
): Promise<EditedFile[]> {
  const [source, earlier] = request.src.map((layer) => shell.media.pathOf(layer.split('?')[0]!)) as [string, string?]
  const folder = request.savePath || FOLDER
  const name = await nameFor(Utils.decodePathFileInfo(source).name, folder, earlier)
  const foreground = `${folder}fore_${name}.png`
  const thumb = `${folder}thumbnails/${name}.jpg`
  await shell.media.draw([await contentOf(canvas)], [{ path: foreground, stamp: stampOf(request, isOnEarlier) }])
  await shell.media.draw([source, foreground], [{ path: thumb, width: THUMBNAIL_WIDTH, quality: 100 }])
  if (request.CreateTime) await keepDrawing(request.CreateTime, { foreground, thumb })
  const { width, height } = canvas
  return [{ ...fileAt(source), width, height }, fileAt(foreground), fileAt(thumb)]
}
