import type { LargeResponse, Shell } from '../../types'
import { parseResponseSlices } from './longAnswer'
import type { ParsedResponseHead, ParsingOrder, SlicePosition } from './protocol'

/** Null when the worker's script can't be loaded: without a network, it may not be on the phone yet. */
function startWorker(): Promise<Worker | null> {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })
  return new Promise((resolve) => {
    worker.addEventListener('message', () => resolve(worker))
    worker.addEventListener('error', () => resolve(null))
  })
}

/** Closes a response's port when the page no longer uses the response: the worker keeps its lists until then. */
const forgotten = new FinalizationRegistry<MessagePort>((port) => port.close())

async function readIn(worker: Worker, page: typeof globalThis, order: ParsingOrder): Promise<LargeResponse> {
  // Made in the page's realm, so that received objects and arrays are of the page's own classes.
  const { port1, port2 } = new page.MessageChannel()
  const waiting: ((data: unknown) => void)[] = []
  port1.onmessage = ({ data }) => waiting.shift()!(data)
  const hear = <Data>() => new Promise<Data>((resolve) => waiting.push(resolve as (data: unknown) => void))
  worker.postMessage(order, [port2])
  const head = await hear<ParsedResponseHead>()
  if (!head) throw new SyntaxError('The answer is no JSON')
  const rows = (...place: SlicePosition) => {
    port1.postMessage(place)
    return hear<object[]>()
  }
  forgotten.register(rows, port1)
  return { ...head, readSlice: rows }
}

/**
 * Parses large responses in a worker: loading, parsing and freeing their text would block all pages. Returns a function
 * that makes the parser for a page.
 */
export function createResponseParser(): (page: Window & typeof globalThis) => Shell['parseLargeResponse'] {
  let starting: Promise<Worker | null> | undefined
  return (page) => async (content, options) => {
    const worker = await (starting ??= startWorker())
    if (worker) return readIn(worker, page, { content, options })
    const { readSlice, ...head } = parseResponseSlices(await content.text(), options, page.JSON)
    return { ...head, readSlice: (...place) => Promise.resolve(readSlice(...place)) }
  }
}
