import { shell } from '@shell'
import type { EditedPhoto, EditRequest } from '@/components/PicAdd/editor'
import { uniqueName } from '@/native/photos/paths'
import { takingStamp, THUMBNAIL_WIDTH } from '@/native/photos/watermark'
import { ALBUM_FOLDER, keepDrawing } from '@/services/album'
import { Utils } from '@/utils'

const FOLDER = '_doc/'

function contentOf(canvas: HTMLCanvasElement): Promise<Blob> {
  return new Promise((resolve, reject) => {
    canvas.toBlob((content) => (content ? resolve(content) : reject(new Error('手机内存不足，无法处理图片'))))
  })
}

/** Answers the function that writes what was drawn; a further call takes the place of one that failed. */
export function drawingSaver({ source, taken, CreateTime }: EditRequest) {
  const name = `${Utils.decodePathFileInfo(source).name.slice(0, 40)}_${uniqueName()}`
  const folder = CreateTime ? ALBUM_FOLDER : FOLDER

  return async (canvas: HTMLCanvasElement): Promise<EditedPhoto> => {
    const foreground = `${folder}fore_${name}.png`
    const thumb = `${folder}thumbnails/${name}.jpg`
    // The stamp comes last, so that no stroke can cover the time.
    await shell.media.draw([await contentOf(canvas)], [{ path: foreground, stamp: taken && takingStamp(taken) }])
    await shell.media.draw([source, foreground], [{ path: thumb, width: THUMBNAIL_WIDTH, quality: 100 }])
    if (CreateTime) await keepDrawing(CreateTime, { foreground, thumb })
    return { source, foreground, thumb }
  }
}
