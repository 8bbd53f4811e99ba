import { shell, type TakenPicture } from '@shell'
import { signedInUser } from '@/app/permissions'
import { Utils } from '@/utils'
import { isStorageFullError } from '@/utils/fullPhone'
import { runUnderLockedWaitingLayer } from '../ui/waiting'
import { deleteUnsavedPhoto, saveCameraOriginal, noteUnsavedPhotoUntilClose } from './held'
import { CAMERA_FOLDER, GALLERY_FOLDER, thumbnailPathOf, createFileName } from './paths'
import {
  type AlbumPicture,
  type CapturedPicture,
  type CompressOptions,
  PICTURE_SETTINGS,
  THUMBNAIL_SETTINGS,
} from './records'
import { createCancelledError, saveWithRetries, errorTextForUser } from './saving'

const VIDEO_FOLDER = '_doc/videos/'

/** In seconds: recorders stop a little late. */
const VIDEO_TOLERANCE = 1

function showAndThrow(error: Error): never {
  shell.toast(errorTextForUser(error))
  throw error
}

/**
 * Runs the work under a waiting layer that the user can't close, so that the new picture reaches his page. Marks the
 * page as filled in: it isn't closed as a duplicate then.
 */
function bringToPage<T>(work: () => Promise<T>): Promise<T> {
  shell.views.current().hasInput = true
  return runUnderLockedWaitingLayer(work)
}

async function keepCapture(
  capture: TakenPicture,
  options: CompressOptions,
  fileName: string,
): Promise<CapturedPicture> {
  const path = fileName.endsWith('/') ? `${fileName}${createFileName()}.jpg` : fileName
  const version = { ...PICTURE_SETTINGS, ...options, path }
  const taken = { time: capture.time, name: signedInUser()?.UserName ?? '' }
  const original = await saveCameraOriginal(capture.file, taken)
  const save = () => shell.media.composePictures([capture.file], [version])
  try {
    const [picture] = await saveWithRetries('照片', () =>
      save().catch(async (error: Error) => {
        if (!isStorageFullError(error)) throw error
        // Deletes the original and tries again: the smaller picture may fit into the freed space.
        await deleteUnsavedPhoto(original)
        return save()
      }),
    )
    const { path: target, ...measures } = picture!
    noteUnsavedPhotoUntilClose({ source: target, taken })
    return { target, ...measures, original: target, taken }
  } finally {
    await deleteUnsavedPhoto(original)
  }
}

/**
 * Takes a picture and saves it upright and compressed. `fileName` may be a folder that ends with "/". Rejects when the
 * user cancels.
 */
export async function openCamera(options: CompressOptions = {}, fileName = CAMERA_FOLDER): Promise<CapturedPicture> {
  const capture = await shell.media.takePicture().catch(showAndThrow)
  if (!capture) throw createCancelledError()
  return bringToPage(() => keepCapture(capture, options, fileName))
}

/** File types that are kept. Pictures of all other types become JPEG files. */
const OWN_KIND = /^(?:jpe?g|png|webp)$/i

async function importPicture(file: File, options: CompressOptions): Promise<AlbumPicture> {
  const { type } = Utils.decodePathFileInfo(file.name)
  const path = `${GALLERY_FOLDER}${createFileName()}.${OWN_KIND.test(type) ? type : 'jpg'}`
  const [picture, thumbnail] = await shell.media.composePictures(
    [file],
    [
      { ...PICTURE_SETTINGS, ...options, path },
      { ...THUMBNAIL_SETTINGS, ...options, path: thumbnailPathOf(path) },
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
      shell.toast(isStorageFullError(error) ? (error as Error).message : '无法引用此图片')
    }
  }
  return pictures
}

/**
 * Lets the user choose pictures of the phone's gallery. Skips those that can't be read or saved; rejects when he
 * cancels.
 */
export async function OpenAlbum(multiple = true, maximum = 9, options: CompressOptions = {}): Promise<AlbumPicture[]> {
  const most = multiple ? maximum : 1
  const files = await shell.media.choosePictures(most > 1).catch(showAndThrow)
  if (!files) throw createCancelledError()
  return bringToPage(() => importPictures(files, most, options))
}

export interface VideoOptions {
  /** In seconds. */
  videoMaximumDuration?: number
}

async function keepVideo(video: File, videoMaximumDuration: number): Promise<string> {
  const extension = /\.(\w+)$/.exec(video.name)?.[1] ?? 'mp4'
  const path = `${VIDEO_FOLDER}${createFileName()}.${extension}`
  await saveWithRetries('视频', () => shell.files.write(path, video))
  // Keeps a video that is too long, and only tells the user: he may not be able to film it again.
  const duration = (await shell.media.videoDuration(video)) ?? 0
  if (duration > videoMaximumDuration + VIDEO_TOLERANCE) shell.toast(`视频超过${videoMaximumDuration}秒，已为您保留`)
  return path
}

/** Records a video and returns its path; null when the user cancels. */
export async function recordVideo({ videoMaximumDuration = Infinity }: VideoOptions = {}): Promise<string | null> {
  const video = await shell.media.recordVideo().catch(showAndThrow)
  return video && bringToPage(() => keepVideo(video, videoMaximumDuration))
}
