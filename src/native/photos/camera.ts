import { shell, type TakenPicture } from '@shell'
import { signedInUser } from '@/app/permissions'
import { Utils } from '@/utils'
import { isFull } from '@/utils/fullPhone'
import { whileHeld } from '../ui/waiting'
import { dropPhoto, holdOriginal, holdWhileOpen } from './held'
import { CAMERA_FOLDER, GALLERY_FOLDER, thumbnailOf, uniqueName } from './paths'
import {
  type AlbumPicture,
  type CapturedPicture,
  type CompressOptions,
  PICTURE_SETTINGS,
  THUMBNAIL_SETTINGS,
} from './records'
import { cancellation, saveWithRetries, spokenReason } from './saving'

const VIDEO_FOLDER = '_doc/videos/'

/** Recorders stop a moment late. */
const VIDEO_TOLERANCE = 1

function showAndThrow(error: Error): never {
  shell.toast(spokenReason(error))
  throw error
}

/**
 * What somebody has taken or chosen comes onto his page before he does anything else there. A page that holds a picture
 * isn't closed as the duplicate of another.
 */
function bringing<T>(work: () => Promise<T>): Promise<T> {
  shell.views.current().hasInput = true
  return whileHeld(work)
}

async function keepCapture(
  capture: TakenPicture,
  options: CompressOptions,
  fileName: string,
): Promise<CapturedPicture> {
  const path = fileName.endsWith('/') ? `${fileName}${uniqueName()}.jpg` : fileName
  const version = { ...PICTURE_SETTINGS, ...options, path }
  const taken = { time: capture.time, name: signedInUser()?.UserName ?? '' }
  const original = await holdOriginal(capture.file, taken)
  const save = () => shell.media.draw([capture.file], [version])
  try {
    const [picture] = await saveWithRetries('照片', () =>
      save().catch(async (error: Error) => {
        if (!isFull(error)) throw error
        // The original may take the very room that the picture needs.
        await dropPhoto(original)
        return save()
      }),
    )
    const { path: target, ...measures } = picture!
    holdWhileOpen({ source: target, taken })
    return { target, ...measures, original: target, taken }
  } finally {
    await dropPhoto(original)
  }
}

/** Takes one picture; a folder ends with "/". The stored picture stands upright and is compressed. */
export async function openCamera(options: CompressOptions = {}, fileName = CAMERA_FOLDER): Promise<CapturedPicture> {
  const capture = await shell.media.takePicture().catch(showAndThrow)
  if (!capture) throw cancellation()
  return bringing(() => keepCapture(capture, options, fileName))
}

/** Pictures of other kinds become JPEG ones. */
const OWN_KIND = /^(?:jpe?g|png|webp)$/i

async function importPicture(file: File, options: CompressOptions): Promise<AlbumPicture> {
  const { type } = Utils.decodePathFileInfo(file.name)
  const path = `${GALLERY_FOLDER}${uniqueName()}.${OWN_KIND.test(type) ? type : 'jpg'}`
  const [picture, thumbnail] = await shell.media.draw(
    [file],
    [
      { ...PICTURE_SETTINGS, ...options, path },
      { ...THUMBNAIL_SETTINGS, ...options, path: thumbnailOf(path) },
    ],
  )
  const { path: target, ...measures } = picture!
  return { target, ...measures, original: target, source: target, thumb: thumbnail!.path }
}

async function importPictures(files: readonly File[], most: number, options: CompressOptions): Promise<AlbumPicture[]> {
  const pictures: AlbumPicture[] = []
  for (const file of files) {
    if (pictures.length === most) {
      shell.toast(`最多选择${most}张照片`)
      break
    }
    try {
      pictures.push(await importPicture(file, options))
    } catch (error) {
      shell.toast(isFull(error) ? (error as Error).message : '无法引用此图片')
    }
  }
  return pictures
}

/** Pictures of the phone's own gallery. One that can't be read costs only itself. */
export async function OpenAlbum(multiple = true, maximum = 9, options: CompressOptions = {}): Promise<AlbumPicture[]> {
  const most = multiple ? maximum : 1
  const files = await shell.media.choosePictures(most > 1).catch(showAndThrow)
  if (!files) throw cancellation()
  return bringing(() => importPictures(files, most, options))
}

export interface VideoOptions {
  /** In seconds. */
  videoMaximumDuration?: number
}

async function keepVideo(video: File, videoMaximumDuration: number): Promise<string> {
  const extension = /\.(\w+)$/.exec(video.name)?.[1] ?? 'mp4'
  const path = `${VIDEO_FOLDER}${uniqueName()}.${extension}`
  await saveWithRetries('视频', () => shell.files.write(path, video))
  // What was filmed may be over: it is worth more than the limit.
  const duration = (await shell.media.videoDuration(video)) ?? 0
  if (duration > videoMaximumDuration + VIDEO_TOLERANCE) shell.toast(`视频超过${videoMaximumDuration}秒，已为您保留`)
  return path
}

/** The path of the recorded video; null when there is none. */
export async function recordVideo({ videoMaximumDuration = Infinity }: VideoOptions = {}): Promise<string | null> {
  const video = await shell.media.recordVideo().catch(showAndThrow)
  return video && bringing(() => keepVideo(video, videoMaximumDuration))
}
