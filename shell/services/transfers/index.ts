import { setTimeoutWhileAwake } from '../../awake'
import type { Files } from '../../types'
import { phoneFullError, isPhoneClearedError } from '../fullPhone'
import { MAX_FOREIGN_PICTURE_PIXELS, pictureFitsInMemory, readPictureSize } from '../media/pictureSize'

/** Bytes transferred so far, and in total. The total is 0 while it is unknown. */
export type TransferProgressListener = (done: number, total: number) => void

export interface FormField {
  name: string
  value: string | Blob
  /** Name under which a file is sent. */
  fileName?: string
}

export interface SendTask {
  address: string
  method?: 'POST' | 'PUT' | 'DELETE'
  headers?: Record<string, string>
  /** Form fields in their order, or the content itself. */
  body?: FormField[] | Blob | string
}

export interface SendAnswer {
  /** The HTTP status; 0 when the connection failed or stalled. */
  status: number
  text: string
  header(name: string): string | null
}

/** Limits for downloads, for example from servers that a record names. */
export interface DownloadLimits {
  /** In bytes. */
  size?: number
  /** In ms. */
  time?: number
  /** Set for hosts other than the installation's own: refuses pictures with too many pixels. */
  isForeign?: boolean
}

/** Uploads and downloads. They end when too little data moves, or with the page that started them. */
export interface Transfers {
  /**
   * Saves the content of an address as a phone file, whole or not at all. Returns the HTTP status: 0 when the
   * connection failed or stalled, 413 when the file is too large. Throws when the phone can't store the file.
   */
  download(address: string, path: string, listener?: TransferProgressListener, limits?: DownloadLimits): Promise<number>
  send(task: SendTask, listener?: TransferProgressListener): Promise<SendAnswer>
}

/** In ms. A transfer without any progress for this time is given up. */
const STILL_FOR = 30_000
/** In bytes. A transfer that moves less than this in a minute is given up. */
const SLOWEST = 4_000
const MINUTE = 60_000
/** In ms. How long to wait for the response once everything is sent: the server may have pictures to merge. */
const ANSWER_WITHIN = 120_000

function patience(giveUp: () => void) {
  let end = setTimeoutWhileAwake(giveUp, STILL_FOR)
  const renew = (time = STILL_FOR) => {
    end()
    end = setTimeoutWhileAwake(giveUp, time)
  }
  let minute = { from: performance.now(), done: 0 }
  /** Call this with the number of all bytes transferred so far. */
  const moved = (done: number) => {
    const now = performance.now()
    if (now - minute.from < MINUTE) return renew()
    if (done - minute.done < SLOWEST) return giveUp()
    minute = { from: now, done }
    renew()
  }
  return { renew, moved, end: () => end() }
}

const TOO_LARGE = 413

/** Sends requests from the page's own window, so that they end when the page closes. */
export function createBrowserTransfers(page: Window & typeof globalThis, files: Files): Transfers {
  function contentOf(body: SendTask['body']) {
    if (!Array.isArray(body)) return body
    const form = new page.FormData()
    for (const { name, value, fileName } of body) {
      if (typeof value === 'string') form.append(name, value)
      else form.append(name, value, fileName)
    }
    return form
  }

  async function download(
    address: string,
    path: string,
    listener?: TransferProgressListener,
    { size = Infinity, time, isForeign }: DownloadLimits = {},
  ) {
    const connection = new page.AbortController()
    const giveUp = () => connection.abort()
    const waiting = patience(giveUp)
    const limit = time && setTimeout(giveUp, time)
    let hasCome = false
    let isTooLarge = false
    try {
      const answer = await page.fetch(address, { signal: connection.signal })
      if (answer.status !== 200 || !answer.body) return answer.status
      const total = Number(answer.headers.get('content-length'))
      let done = 0
      const counted = answer.body.pipeThrough(
        new page.TransformStream<Uint8Array, Uint8Array>({
          transform(chunk, controller) {
            done += chunk.length
            isTooLarge = done > size
            if (isTooLarge) return controller.error(new Error('larger than the limit'))
            waiting.moved(done)
            // A compressed file is longer than announced once it is unpacked.
            listener?.(done, total && Math.max(done, total))
            controller.enqueue(chunk)
          },
          flush() {
            hasCome = true
          },
        }),
      )
      const type = answer.headers.get('content-type') ?? ''
      const file = await new page.Response(counted, { headers: { 'content-type': type } }).blob()
      const picture = isForeign ? await readPictureSize(file) : null
      if (picture && !pictureFitsInMemory(picture, MAX_FOREIGN_PICTURE_PIXELS)) return TOO_LARGE
      await files.write(path, file)
      return answer.status
    } catch (error) {
      if (hasCome) throw isPhoneClearedError(error) ? error : phoneFullError(error)
      return isTooLarge ? TOO_LARGE : 0
    } finally {
      waiting.end()
      clearTimeout(limit)
      connection.abort()
    }
  }

  function send({ address, method = 'POST', headers = {}, body }: SendTask, listener?: TransferProgressListener) {
    return new page.Promise<SendAnswer>((resolve) => {
      const request = new page.XMLHttpRequest()
      request.open(method, address)
      for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
      const waiting = patience(() => request.abort())
      request.upload.addEventListener('progress', ({ loaded, total }) => {
        waiting.moved(loaded)
        listener?.(loaded, total)
      })
      request.upload.addEventListener('load', () => waiting.renew(ANSWER_WITHIN))
      request.addEventListener('loadend', () => {
        waiting.end()
        resolve({
          status: request.status,
          text: request.responseText,
          header: (name) => request.getResponseHeader(name),
        })
      })
      request.send(contentOf(body))
    })
  }

  return { download, send }
}
