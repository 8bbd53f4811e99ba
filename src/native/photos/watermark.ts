import { shell, type Stamp } from '@shell'
import { signedInUser } from '@/app/permissions'
import { NConfig } from '@/config/native'
import { PURE_RED, WATERMARK } from '@/style/colors'
import { formatDate, hash, Utils } from '@/utils'
import type { PhotoRecord, Taking } from './records'

export const THUMBNAIL_WIDTH = 200

export function takingStamp({ time, name }: Taking): Stamp {
  return {
    lines: [formatDate(new Date(time), 'yyyy-MM-dd hh:mm:ss'), name],
    color: PURE_RED,
    family: '微软雅黑,Arial, Helvetica, sans-serif',
    size: 0.04,
    margin: 0.02,
  }
}

export interface LayerOptions {
  folder?: string
  /** Leaves the picture out of the layer, which then holds the two lines alone. */
  stampOnly?: boolean
  /** Ends the names: the place of the photo in its list. */
  place?: number
}

/**
 * Writes what lies over the picture, and the thumbnail of both, under names that derive from the picture's own. One from the
 * gallery gets no stamp: it would tell a time at which nobody has taken it.
 */
export async function stampPicture(
  source: string,
  taken: Taking | null | undefined,
  { folder = '_doc/', stampOnly, place }: LayerOptions = {},
) {
  const name = `${Utils.decodePathFileInfo(source).name}${place ?? ''}`
  const stamp = taken ? takingStamp(taken) : undefined
  const [foreground, thumb] = await shell.media.draw(
    [source],
    [
      { path: `${folder}fore_${name}.png`, stamp, stampOnly: stampOnly || !stamp },
      { path: `${folder}thumbnails/${name}.jpg`, stamp, width: THUMBNAIL_WIDTH, quality: 100 },
    ],
  )
  return { foreground: foreground!.path, thumb: thumb!.path }
}

/** Stamps a picture with the time and name of its taking, or of now when it doesn't tell. */
export async function addEditWatermarHandle(
  { target, taken = { time: Date.now(), name: signedInUser()?.UserName ?? '' } }: { target: string; taken?: Taking },
  folder?: string,
): Promise<PhotoRecord & { CreateTime: number }> {
  const source = shell.media.pathOf(target)
  return { source, ...(await stampPicture(source, taken, { folder })), CreateTime: taken.time }
}

/** Lays pictures over each other, unscaled, on the size of the first; null on systems that don't offer it. */
export async function mergePicture(paths: string[]): Promise<string | null> {
  if (shell.device.os.name !== 'Android') return null
  const path = `${NConfig.MERGE_SAVE_PATH}${hash(new Date().toString())}.jpg`
  await shell.media.draw(paths, [{ path, quality: 100 }])
  return shell.media.addressOf(path)
}

/** A faint slanting text, as the data address of a square picture. */
export function getTextWatermark(text: string): string {
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d')!
  const rem = parseFloat(getComputedStyle(document.documentElement).fontSize)
  context.font = `${20 * rem}px Arial`
  const side = context.measureText(text).width
  canvas.width = canvas.height = side
  context.translate(0.6 * side, 0.7 * side)
  context.rotate((-35 * Math.PI) / 180)
  context.font = `bold ${15 * rem}px Arial`
  context.textAlign = 'center'
  context.fillStyle = WATERMARK
  context.fillText(text, 0, 0)
  return canvas.toDataURL()
}
