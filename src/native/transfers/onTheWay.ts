import type { AxiosResponse } from 'axios'
import { type ResponseObject, STATE } from '@/app/request/answers'
import { http } from '@/app/request/http'
import { forgetPhoto } from '@/native/photos/held'
import { storage } from '@/native/stores'
import { readLocalFile, type UploadedFile } from './files'

/** What the server has of a photo whose record hasn't arrived yet. */
interface SentFile {
  file: UploadedFile
  /** Tells whether the photo is still the same. */
  stamp: string
  at: number
}

const KEY = 'FILES_ON_THE_WAY'
/** In ms. A server may clear away what no record names. */
const KEPT_FOR = 7 * 24 * 3600 * 1000
/** Bytes at either end by which a file is told from its edited version: all of a photo, little of a video. */
const COMPARED = 1_000_000

const sentFiles = () => storage<Record<string, SentFile>>(KEY) ?? {}

async function digest(path: string): Promise<string> {
  const content = await readLocalFile(path)
  const ends = new Blob([content.slice(0, COMPARED), content.slice(-COMPARED)])
  const sum = await crypto.subtle.digest('SHA-1', await ends.arrayBuffer())
  return `${content.size} ${new Uint8Array(sum).join()}`
}

/** Sends a photo that consists of these files, unless the server has it from an attempt that broke off later. */
export async function sendOnce(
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

/** Where the server has a photo from an attempt whose record may have arrived or not. */
const addressOnTheWay = ({ source, target, foreground }: Pictured) =>
  sentFiles()[[source, target, foreground].filter((path) => path).join(' ')]?.file.Address

/** A photo is the same on the phone and on the server, with its host or without, with a slash in front or without. */
export const photoName = (photo: Pictured) =>
  (addressOnTheWay(photo) ?? photo.FileUrl ?? photo.target)?.replace(/^(?:https?:\/\/[^/]+)?\/*/, '')

/** An attempt of this phone without an answer has brought the photo to its record. */
export const isBroughtByAttempt = (photo: Pictured) =>
  Object.values(sentFiles()).some(({ file }) => photoName({ FileUrl: file.Address }) === photoName(photo))

/** Once a record has arrived, its photos are its own: sent with another record, they go up anew. */
function forgetArrived({ data, config }: AxiosResponse<Partial<ResponseObject> | null>) {
  const sent = Object.entries(sentFiles())
  if (!sent.length || data?.State !== STATE.SUCCESS || typeof config.data !== 'string') return
  const body = config.data
  const waiting = sent.filter(([, { file }]) => !body.includes(file.Address))
  if (waiting.length === sent.length) return
  storage(KEY, Object.fromEntries(waiting))
  // Their page may stay open until the phone stops, and they aren't lost with it.
  const arrived = sent.filter((each) => !waiting.includes(each))
  arrived.flatMap(([name]) => name.split(' ')).forEach(forgetPhoto)
}

http.interceptors.response.use((answer: AxiosResponse<Partial<ResponseObject> | null>) => {
  forgetArrived(answer)
  return answer
})
