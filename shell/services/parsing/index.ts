import type { LongAnswer, Shell } from '../../types'
import { takeApart } from './longAnswer'
import type { Head, Order, Place } from './protocol'

/** Null where it can't start: without a network it may not be on the phone yet. */
function startWorker(): Promise<Worker | null> {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })
  return new Promise((resolve) => {
    worker.addEventListener('message', () => resolve(worker))
    worker.addEventListener('error', () => resolve(null))
  })
}

/** The worker holds an answer as long as its port is open. */
const forgotten = new FinalizationRegistry<MessagePort>((port) => port.close())

async function readIn(worker: Worker, page: typeof globalThis, order: Order): Promise<LongAnswer> {
  // The channel is made in the page's realm, so that what comes through it are the page's own records and lists.
  const { port1, port2 } = new page.MessageChannel()
  const waiting: ((data: unknown) => void)[] = []
  port1.onmessage = ({ data }) => waiting.shift()!(data)
  const hear = <Data>() => new Promise<Data>((resolve) => waiting.push(resolve as (data: unknown) => void))
  worker.postMessage(order, [port2])
  const head = await hear<Head>()
  if (!head) throw new SyntaxError('The answer is no JSON')
  const rows = (...place: Place) => {
    port1.postMessage(place)
    return hear<object[]>()
  }
  forgotten.register(rows, port1)
  return { ...head, rows }
}

/**
 * Reads long answers in a worker: fetching one from where the browser keeps it, parsing it and freeing its text hold up
 * all pages. Answers how each page reaches the worker.
 */
export function reader(): (page: Window & typeof globalThis) => Shell['readLong'] {
  let starting: Promise<Worker | null> | undefined
  return (page) => async (content, options) => {
    const worker = await (starting ??= startWorker())
    if (worker) return readIn(worker, page, { content, options })
    const { rows, ...head } = takeApart(await content.text(), options, page.JSON)
    return { ...head, rows: (...place) => Promise.resolve(rows(...place)) }
  }
}
