import { shell, type PictureVersion, type StoredPicture } from '@shell'
import type { CompressedPicture, CompressOptions } from './records'

export interface SaveOptions extends CompressOptions {
  overwrite?: boolean
}

const refuseExisting = async (path: string) => {
  if (await shell.files.exists(path)) throw new Error('同名文件已存在')
}

async function drawOne(layer: string | Blob, version: PictureVersion): Promise<StoredPicture> {
  const [picture] = await shell.media.composePictures([layer], [version])
  return picture!
}

/** Saves a compressed copy of the picture as `dst`; without `dst` the copy replaces the picture. */
export async function compressImage(
  path: string,
  { dst = path, overwrite = dst === path, ...settings }: SaveOptions & { dst?: string },
): Promise<CompressedPicture> {
  if (!overwrite) await refuseExisting(dst)
  const { path: target, ...measures } = await drawOne(path, { ...settings, path: dst })
  return { target, ...measures, original: path }
}

/** Saves a picture that is given as a data URL. A ".png" file keeps its transparency. */
export async function transformBase64ToBitmap(
  data: string,
  path: string,
  { overwrite = true, quality = 100 }: SaveOptions = {},
): Promise<Omit<CompressedPicture, 'original'>> {
  if (!overwrite) await refuseExisting(path)
  const picture = await (await fetch(data)).blob()
  const { path: target, ...measures } = await drawOne(picture, { path, quality })
  return { target, ...measures }
}
