import { shell, type Stamp } from '@shell'
import { signedInUser } from '@/app/permissions'
import { NConfig } from '@/config/native'
import { PURE_RED, WATERMARK_COLOR } from '@/style/colors'
import { formatDate, hash, Utils } from '@/utils'
import type { PhotoRecord, PhotoOrigin } from './records'

export const THUMBNAIL_WIDTH = 200

export function createPhotoStamp({ time, name }: PhotoOrigin): Stamp {
  return {
    lines: [formatDate(new Date(time), 'yyyy-MM-dd hh:mm:ss'), name],
    color: PURE_RED,
    family: '微软雅黑,Arial, Helvetica, sans-serif',
    size: 0.04,
    margin: 0.02,
  }
}

export interface PhotoLayerOptions {
  folder?: string
  /** The layer holds only the two lines of the stamp, not the picture. */
  stampOnly?: boolean
  /** Index of the photo in its list; it is added to the file names. */
  place?: number
}

/**
 * Saves the layer that is drawn over the picture, and a thumbnail; both are named after the picture. Gallery pictures
 * get no stamp, since nothing tells when they were taken.
 */
export async function savePhotoLayers(
  source: string,
  taken: PhotoOrigin | null | undefined,
  { folder = '_doc/', stampOnly, place }: PhotoLayerOptions = {},
) {
  const name = `${Utils.decodePathFileInfo(source).name}${place ?? ''}`
  const stamp = taken ? createPhotoStamp(taken) : undefined
  const [foreground, thumb] = await shell.media.composePictures(
    [source],
    [
      { path: `${folder}fore_${name}.png`, stamp, stampOnly: stampOnly || !stamp },
      { path: `${folder}thumbnails/${name}.jpg`, stamp, width: THUMBNAIL_WIDTH, quality: 100 },
    ],
  )
  return { foreground: foreground!.path, thumb: thumb!.path }
}

/** Stamps a picture with the time and user of `taken`; without it, with the current time and the signed-in user. */
export async function addEditWatermarHandle(
  {
    target,
    taken = { time: Date.now(), name: signedInUser()?.UserName ?? '' },
  }: { target: string; taken?: PhotoOrigin },
  folder?: string,
): Promise<PhotoRecord & { CreateTime: number }> {
  const source = shell.media.phoneFilePath(target)
  return { source, ...(await savePhotoLayers(source, taken, { folder })), CreateTime: taken.time }
}

/**
 * Draws the pictures over each other, unscaled, in the size of the first one. Returns the address of the result; null
 * on systems other than Android.
 */
export async function mergePicture(paths: string[]): Promise<string | null> {
  if (shell.device.os.name !== 'Android') return null
  const path = `${NConfig.MERGE_SAVE_PATH}${hash(new Date().toString())}.jpg`
  await shell.media.composePictures(paths, [{ path, quality: 100 }])
  return shell.media.phoneFileAddress(path)
}

/** Draws a faint slanting text; returns the data URL of a square picture. */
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
  context.fillStyle = WATERMARK_COLOR
  context.fillText(text, 0, 0)
  return canvas.toDataURL()
}
