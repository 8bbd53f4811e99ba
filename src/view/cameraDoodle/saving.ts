import { shell } from '@shell'
import { signedInUser } from '@/app/permissions'
import type { EditedFile, PhotoEditRequest } from '@/components/PicAdd/editor'
import { readFilesOfUnsentWork } from '@/native/photos/owners'
import { createPhotoStamp, THUMBNAIL_WIDTH } from '@/native/photos/watermark'
import { saveDrawingInAlbum } from '@/services/album'
import { Utils } from '@/utils'

const FOLDER = '_doc/'

function contentOf(canvas: HTMLCanvasElement): Promise<Blob> {
  return new Promise((resolve, reject) => {
    canvas.toBlob((content) => (content ? resolve(content) : reject(new Error('手机内存不足，无法处理图片'))))
  })
}

/**
 * Returns the stamp for the new drawing, or undefined if it gets none. A photo with known stamp data (`taken`) is
 * always stamped again: strokes may cover the stamp of its earlier drawing.
 */
function stampOf({ taken, CreateTime }: PhotoEditRequest, isOnEarlier: boolean) {
  if (taken) return createPhotoStamp(taken)
  if (taken === null || isOnEarlier) return undefined
  return createPhotoStamp({ time: CreateTime || Date.now(), name: signedInUser()?.UserName ?? '' })
}

const fileAt = (target: string): EditedFile => ({ target, msg: Utils.decodePathFileInfo(target) })

/**
 * Returns the name for the files of a drawing. They replace the earlier drawing, unless a draft or an unsent record on
 * this phone uses it: that record must keep its own drawing.
 */
async function nameFor(photo: string, folder: string, earlier = ''): Promise<string> {
  const name = /fore_(.+)\.png$/.exec(earlier)?.[1] ?? photo
  const isKept = (await readFilesOfUnsentWork()).has(`${folder}fore_${name}.png`)
  return isKept ? `${photo}_${Date.now().toString(36)}` : name
}

/** Stores the drawing and a new thumbnail. Returns three files: photo, drawing and thumbnail. */
export async function savePhotoDrawing(
  canvas: HTMLCanvasElement,
  request: PhotoEditRequest,
  isOnEarlier: boolean,
): Promise<EditedFile[]> {
  const [source, earlier] = request.src.map((layer) => shell.media.phoneFilePath(layer.split('?')[0]!)) as [
    string,
    string?,
  ]
  const folder = request.savePath || FOLDER
  const name = await nameFor(Utils.decodePathFileInfo(source).name, folder, earlier)
  const foreground = `${folder}fore_${name}.png`
  const thumb = `${folder}thumbnails/${name}.jpg`
  await shell.media.composePictures(
    [await contentOf(canvas)],
    [{ path: foreground, stamp: stampOf(request, isOnEarlier) }],
  )
  await shell.media.composePictures([source, foreground], [{ path: thumb, width: THUMBNAIL_WIDTH, quality: 100 }])
  if (request.CreateTime) await saveDrawingInAlbum(request.CreateTime, { foreground, thumb })
  const { width, height } = canvas
  return [{ ...fileAt(source), width, height }, fileAt(foreground), fileAt(thumb)]
}
