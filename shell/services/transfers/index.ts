import { whenAwake } from '../../awake'
import type { Files } from '../../types'
import { fullPhone, isCleared } from '../fullPhone'
import { FOREIGN_PIXELS_MOST, isUnpackable, pictureSize } from '../media/pictureSize'

/** Bytes so far, and in all; 0 in all while nobody knows. */
export type AmountListener = (done: number, total: number) => void

export interface FormField {
  name: string
  value: string | Blob
  /** Under which name a file is sent. */
  fileName?: string
}

export interface SendTask {
  address: string
  method?: 'POST' | 'PUT' | 'DELETE'
  headers?: Record<string, string>
  /** The fields of a form, in their order; or the content itself. */
  body?: FormField[] | Blob | string
}

export interface SendAnswer {
  /** 0 when the connection failed or stood still. */
  status: number
  text: string
  header(name: string): string | null
}

/** What somebody else's server may cost. */
export interface DownloadLimits {
  /** In bytes. */
  size?: number
  /** In ms. */
  time?: number
  /** On a host of somebody's choice, whose pictures may be less large. */
  isForeign?: boolean
}

/** Files on their way. They take as long as they need, while they move; they end with the page that started them. */
export interface Transfers {
  /**
   * Fetches an address into a file of the phone: whole or not at all. Answers the status, 0 as above, and 413 for a file
   * that is larger than its limit; fails when what has come finds no room.
   */
  download(address: string, path: string, listener?: AmountListener, limits?: DownloadLimits): Promise<number>
  send(task: SendTask, listener?: AmountListener): Promise<SendAnswer>
}

/** A weak signal comes back within this time, or not at all. */
const STILL_FOR = 30_000
/** A line that brings fewer bytes than this within a minute stands still, however regularly they come. */
const SLOWEST = 4_000
const MINUTE = 60_000
/** Once everything is sent, the server may have pictures to merge, and the phone's own buffers to wait for. */
const ANSWER_WITHIN = 120_000

function patience(giveUp: () => void) {
  let end = whenAwake(giveUp, STILL_FOR)
  const renew = (time = STILL_FOR) => {
    end()
    end = whenAwake(giveUp, time)
  }
  let minute = { from: performance.now(), done: 0 }
  /** Hears of all bytes so far. */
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

/** Requests are made in the page's own realm, so that they end with the page. */
export function browserTransfers(page: Window & typeof globalThis, files: Files): Transfers {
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
    listener?: AmountListener,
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
            // A packed file grows beyond the length that was announced.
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
      const picture = isForeign ? await pictureSize(file) : null
      if (picture && !isUnpackable(picture, FOREIGN_PIXELS_MOST)) return TOO_LARGE
      await files.write(path, file)
      return answer.status
    } catch (error) {
      if (hasCome) throw isCleared(error) ? error : fullPhone(error)
      return isTooLarge ? TOO_LARGE : 0
    } finally {
      waiting.end()
      clearTimeout(limit)
      connection.abort()
    }
  }

  function send({ address, method = 'POST', headers = {}, body }: SendTask, listener?: AmountListener) {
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
