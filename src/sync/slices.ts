import axios, { type AxiosRequestConfig } from 'axios'
import { http, type ResponseObject } from '@/app/request'

/**
 * Parsing and storing one slice takes a few milliseconds, so that pages stay usable in between. It holds as many rows as
 * the database takes in one transaction: each one more costs more than its rows.
 */
const SLICE_ROWS = 999
const SLICE_BYTES = 1 << 19
const SCAN_BYTES = 1 << 20

const [QUOTE, BACKSLASH, COMMA, LIST, LIST_END, RECORD, RECORD_END] =
  Array.from('"\\,[]{}', (sign) => sign.charCodeAt(0))

const decoder = new TextDecoder()

/** Not a timer: a browser slows those of a page in the background. */
function nextTask(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      resolve()
    }
    port2.postMessage(null)
  })
}

/** The rows of a long answer, still as text. */
export class RowSlices {
  constructor(private readonly bytes: Uint8Array, private readonly cuts: number[]) {}

  get count() { return this.cuts.length - 1 }

  rows<Row>(index: number): Row[] {
    const text = decoder.decode(this.bytes.subarray(this.cuts[index], this.cuts[index + 1]! - 1))
    return JSON.parse(`[${text}]`) as Row[]
  }
}

/** Where the list of the answer begins, where its slices end, and where it ends itself. */
async function findCuts(bytes: Uint8Array): Promise<number[]> {
  const cuts: number[] = []
  let depth = 0
  let rows = 0
  let pause = SCAN_BYTES
  for (let index = 0; index < bytes.length; index++) {
    const sign = bytes[index]
    if (sign === QUOTE) {
      while (++index < bytes.length && bytes[index] !== QUOTE) if (bytes[index] === BACKSLASH) index++
    } else if (sign === LIST || sign === RECORD) {
      if (++depth === 2 && sign === LIST && isContent(bytes, index)) cuts.push(index + 1)
    } else if (sign === LIST_END || sign === RECORD_END) {
      if (--depth === 1 && cuts.length) return [...cuts, index + 1]
    } else if (sign === COMMA && depth === 2 && cuts.length) {
      if (++rows === SLICE_ROWS || index - cuts.at(-1)! > SLICE_BYTES) {
        cuts.push(index + 1)
        rows = 0
      }
    }
    if (index > pause) {
      pause = index + SCAN_BYTES
      await nextTask()
    }
  }
  return []
}

const isContent = (bytes: Uint8Array, index: number) =>
  /"PostContent"\s*:\s*$/.test(decoder.decode(bytes.subarray(Math.max(0, index - 32), index)))

/** The response object; a list in it stays text until its rows are asked for. */
export async function sliceAnswer(bytes: Uint8Array): Promise<ResponseObject> {
  const cuts = await findCuts(bytes)
  const [start, end] = [cuts[0], cuts.at(-1)]
  if (start === undefined || end === undefined) return JSON.parse(decoder.decode(bytes)) as ResponseObject
  const envelope = decoder.decode(bytes.subarray(0, start)) + decoder.decode(bytes.subarray(end - 1))
  const answer = JSON.parse(envelope) as ResponseObject
  return { ...answer, PostContent: end - start > 1 ? new RowSlices(bytes, cuts) : [] }
}

/** Piece by piece, since fetching a whole project at once would hold up the page. */
async function bytesOf(content: Blob): Promise<Uint8Array> {
  const bytes = new Uint8Array(content.size)
  for (let start = 0; start < bytes.length; start += SCAN_BYTES) {
    bytes.set(new Uint8Array(await content.slice(start, start + SCAN_BYTES).arrayBuffer()), start)
  }
  return bytes
}

/** For requests whose answer may hold a whole project. */
export const slicedAdapter: AxiosRequestConfig['adapter'] = async (config) => {
  const send = axios.getAdapter(http.defaults.adapter)
  const answer = await send({ ...config, responseType: 'blob' })
  return { ...answer, config, data: await sliceAnswer(await bytesOf(answer.data as Blob)) }
}
