import type { AxiosResponse } from 'axios'
import { type ResponseObject, RESPONSE_STATE } from '@/app/request/answers'
import { http } from '@/app/request/http'
import { forgetUnsavedPhoto } from '@/native/photos/held'
import { storage } from '@/native/stores'
import { readLocalFile, type UploadedFile } from './files'

/** A photo that was uploaded, but whose record may not have arrived yet. */
interface SentFile {
  file: UploadedFile
  /** Digest of the photo's files. A different digest means that the photo was edited. */
  stamp: string
  at: number
}

const KEY = 'FILES_ON_THE_WAY'
/** In ms. After this time a photo is uploaded again: the server may delete files that no record names. */
const KEPT_FOR = 7 * 24 * 3600 * 1000
/** How many bytes at each end of a file are compared to notice an edit: all of a photo, a small part of a video. */
const COMPARED = 1_000_000

const sentFiles = () => storage<Record<string, SentFile>>(KEY) ?? {}

async function digest(path: string): Promise<string> {
  const content = await readLocalFile(path)
  const ends = new Blob([content.slice(0, COMPARED), content.slice(-COMPARED)])
  const sum = await crypto.subtle.digest('SHA-1', await ends.arrayBuffer())
  return `${content.size} ${new Uint8Array(sum).join()}`
}

/**
 * Sends a photo that consists of these files. If an earlier attempt has already uploaded the photo, returns that
 * attempt's result.
 */
export async function sendPhotoOnce(
  parts: readonly (string | undefined)[],
  send: () => Promise<UploadedFile>,
): Promise<UploadedFile> {
  const paths = parts.filter((path) => path) as string[]
  const name = paths.join(' ')
  const stamp = (await Promise.all(paths.map(digest))).join(' ')
  const known = sentFiles()[name]
  if (known?.stamp === stamp && known.at > Date.now() - KEPT_FOR) return known.file
  const file = await send()
  const recent = Object.entries(sentFiles()).filter(([, { at }]) => at > Date.now() - KEPT_FOR)
  storage(KEY, { ...Object.fromEntries(recent), [name]: { file, stamp, at: Date.now() } })
  return file
}

interface Pictured {
  source?: string
  target?: string
  foreground?: string
  FileUrl?: string
}

/** The server's address of a photo that was uploaded for a record which may not have arrived. */
const addressOnTheWay = ({ source, target, foreground }: Pictured) =>
  sentFiles()[[source, target, foreground].filter((path) => path).join(' ')]?.file.Address

/**
 * The photo's address on the server, without host and leading slash. It is the same for a photo on the phone and for
 * its copy in a record from the server.
 */
export const comparablePhotoAddress = (photo: Pictured) =>
  (addressOnTheWay(photo) ?? photo.FileUrl ?? photo.target)?.replace(/^(?:https?:\/\/[^/]+)?\/*/, '')

/** True if this phone has uploaded the photo for a record, but doesn't know whether the record has arrived. */
export const isPhotoUploadedWithoutAnswer = (photo: Pictured) =>
  Object.values(sentFiles()).some(
    ({ file }) => comparablePhotoAddress({ FileUrl: file.Address }) === comparablePhotoAddress(photo),
  )

/** Forgets the uploads of photos whose record has arrived. For another record they are uploaded again. */
function forgetArrived({ data, config }: AxiosResponse<Partial<ResponseObject> | null>) {
  const uploads = Object.entries(sentFiles())
  if (!uploads.length || data?.State !== RESPONSE_STATE.SUCCESS || typeof config.data !== 'string') return
  const body = config.data
  const waiting = uploads.filter(([, { file }]) => !body.includes(file.Address))
  if (waiting.length === uploads.length) return
  storage(KEY, Object.fromEntries(waiting))
  // The server has these photos now: the next start needn't save them in the album, even if their page is still open.
  const arrived = uploads.filter((each) => !waiting.includes(each))
  arrived.flatMap(([name]) => name.split(' ')).forEach(forgetUnsavedPhoto)
}

http.interceptors.response.use((answer: AxiosResponse<Partial<ResponseObject> | null>) => {
  forgetArrived(answer)
  return answer
})
