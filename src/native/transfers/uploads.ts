import { type TransferProgressListener, type FormField, shell } from '@shell'
import { ApplicationEx, UploadFailure } from '@/app/objectStorage'
import { BrokenTransfer, NoFileInResponse, createUploadFailure, UploadRefusal } from '@/app/objectStorage/failure'
import { failureMessageFor, post, type ResponseObject, RESPONSE_STATE } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { REQUEST_URL } from '@/config/requestUrl'
import { addMissingPhotoLayers } from '@/native/photos/album'
import { createFileName } from '@/native/photos/paths'
import { storage } from '@/native/stores'
import { hash, Utils } from '@/utils'
import { NO_ID } from '@/utils/noId'
import { addressWithoutQuery } from './downloads'
import { type LocalFile, localFilePath, readLocalFile, type UploadedFile } from './files'
import { sendPhotoOnce } from './onTheWay'
import type { UploadProgress } from './progress'

type Listener = (progress: UploadProgress) => void
type UploadAnswer = ResponseObject<UploadedFile[]>

const COPY_FOLDER = '_downloads/copies/'

const NO_ADDRESS = 'create upload mission failure. httpUrl is null of undefined'
const NO_FILES = 'create upload mission failure. files is null of undefined'

/** The address of one of the server's upload actions. Log files are sent with `secureLevel` 2. */
export function uploadAddress(key: 'FileUpload' | 'UploadAndMergeImg', secureLevel = 1): string {
  const query = {
    token: storage<string>('UserToken'),
    secureLevel,
    imgType: 2,
    folderID: NO_ID,
  }
  return REQUEST_URL.get(key) + Utils.encodeURLParam(query, true)
}

/** Puts the current login token into the address: the login may have been renewed since the page made it. */
function withNewestToken(address: string): string {
  const token = encodeURIComponent(storage<string>('UserToken') ?? '')
  return address.replace(/([?&]token=)[^&]*/, (_, name: string) => name + token)
}

/**
 * Parses the server's response. Anything but JSON counts as a broken connection: it may be the login page of a Wi-Fi.
 */
function answerIn(text: string): UploadAnswer {
  try {
    return JSON.parse(text) as UploadAnswer
  } catch (cause) {
    throw new BrokenTransfer('upload failure. a page came in the place of the answer', { cause })
  }
}

async function sendForm(
  address: string,
  body: FormField[],
  listener?: TransferProgressListener,
): Promise<UploadAnswer> {
  const { status, text } = await shell.transfers.send({ address: withNewestToken(address), body }, listener)
  if (status !== 200) throw createUploadFailure(status, `'${addressWithoutQuery(address)}' upload failure.`)
  return answerIn(text)
}

async function sendToServer(
  address: string,
  body: FormField[],
  listener?: TransferProgressListener,
): Promise<UploadAnswer> {
  let answer = await sendForm(address, body, listener)
  if (answer.State === RESPONSE_STATE.LOGIN_EXPIRED) {
    // This request renews the login.
    await post('AccountCheckLogin')
    answer = await sendForm(address, body, listener)
  }
  if (answer.State === RESPONSE_STATE.SUCCESS) return answer
  const notice = failureMessageFor(answer)
  if (notice) shell.toast(notice)
  throw new UploadRefusal(answer.Msg, Boolean(notice))
}

async function formField(file: LocalFile, index: number): Promise<FormField> {
  const path = localFilePath(file)
  const name = (typeof file === 'object' && file.name) || hash(path)
  return {
    name: `${name}_${index}`,
    value: await readLocalFile(file),
    fileName: Utils.decodePathFileInfo(path).fullName,
  }
}

/** Uploads files of the phone. The address counts only where the server keeps the files, not with object storage. */
export async function upload(
  address: string,
  files: LocalFile | LocalFile[],
  progress?: Listener,
): Promise<UploadAnswer> {
  if (!address) throw new Error(NO_ADDRESS)
  if (!files) throw new Error(NO_FILES)
  const list = [files].flat()
  if (Expansion.AliOSS.open) return ApplicationEx.OSSUpload(list, progress)
  return sendToServer(address, await Promise.all(list.map(formField)), (uploaded, total) =>
    progress?.({ now: 0, count: 1, uploaded, total }),
  )
}

/**
 * Uploads files that the user has picked in a page. With object storage, `extension` replaces the extensions of the
 * stored files.
 */
export async function uploadFile(
  address: string,
  files: File[],
  extension?: string | null,
  progress?: Listener,
): Promise<Pick<UploadAnswer, 'PostContent'>> {
  if (!address) throw new Error(NO_ADDRESS)
  if (!files) throw new Error(NO_FILES)
  if (Expansion.AliOSS.open) return ApplicationEx.OSSUploadFile(files, extension, progress)
  const total = files.reduce((sum, { size }) => sum + size, 0)
  const sentBytes = files.map(() => 0)
  const sending = await Promise.allSettled(
    files.map((file, index) =>
      sendToServer(address, [{ name: 'upload', value: file, fileName: file.name }], (done) => {
        sentBytes[index] = Math.min(done, file.size)
        progress?.({ now: 0, count: 1, uploaded: sentBytes.reduce((sum, each) => sum + each), total })
      }),
    ),
  )
  return {
    PostContent: sending.flatMap((outcome) => {
      if (outcome.status === 'fulfilled') return outcome.value.PostContent
      throw outcome.reason instanceof UploadFailure ? new UploadFailure('上传失败') : outcome.reason
    }),
  }
}

interface Photo {
  source: string
  target?: string
  /** Path of the layer that is drawn over the picture, such as a watermark. */
  foreground?: string
  /**
   * Set for photos of the album. Their `foreground` holds the whole picture with the watermark, so only its differences
   * from the photo are uploaded.
   */
  CreateTime?: number
}

/**
 * Passes on a copy of `foreground` that holds only what differs from the picture. The merged result looks the same, but
 * the upload is much smaller.
 */
async function withLightCopy<T>({ source, foreground = '' }: Photo, send: (copy: string) => Promise<T>): Promise<T> {
  const path = `${COPY_FOLDER}${createFileName()}/${Utils.decodePathFileInfo(foreground).fullName}`
  const isMade = await shell.media.composePictures([source, foreground], [{ path, changesOnly: true }]).then(
    () => true,
    () => false,
  )
  return send(isMade ? path : foreground).finally(() => (isMade ? shell.files.remove(path) : undefined))
}

async function uploadPhoto(photo: Photo, progress?: Listener): Promise<UploadedFile> {
  if (!photo.CreateTime || !photo.foreground) return sendPhoto(photo, progress)
  return withLightCopy(photo, (foreground) => sendPhoto({ ...photo, foreground }, progress))
}

/** Reports the uploads of a photo and then of its watermark as the upload of one file. */
const asOneFile =
  (progress: Listener): Listener =>
  ({ now, count, uploaded, total }) =>
    progress({ now: 0, count: 1, uploaded: now + (total && uploaded / total), total: count })

async function sendPhoto({ source, target, foreground }: Photo, progress?: Listener): Promise<UploadedFile> {
  if (foreground && Expansion.AliOSS.open) {
    const { PostContent, mergePath } = await ApplicationEx.OSSMergePictures(
      [source, foreground],
      progress && asOneFile(progress),
    )
    return { ...PostContent[0]!, Address: mergePath }
  }
  const { PostContent } = foreground
    ? await upload(uploadAddress('UploadAndMergeImg'), [source, foreground], progress)
    : await upload(uploadAddress('FileUpload'), target || source, progress)
  if (!PostContent?.[0]?.Address) throw new NoFileInResponse('upload failure. the answer names no file')
  return PostContent[0]
}

/**
 * Uploads photos one after another, each with the layer drawn over it, and stops at the first failure. The next attempt
 * begins with the photo that failed.
 */
export async function uploadImgs(photos: Photo[], progress?: Listener): Promise<UploadedFile[]> {
  const files: UploadedFile[] = []
  for (const [now, photo] of photos.entries()) {
    const { source, target, foreground } = photo
    const tell: Listener = ({ uploaded, total }) => progress?.({ now, count: photos.length, uploaded, total })
    files.push(
      await sendPhotoOnce([source, target, foreground], async () =>
        uploadPhoto(await addMissingPhotoLayers(photo), tell),
      ),
    )
  }
  return files
}
