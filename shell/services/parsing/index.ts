import type { Shell } from '../../types'
import type { Answer, Given } from './protocol'

/** Bytes that a page reads in less time than their way to the worker takes. */
const SHORT = 1 << 14

interface Order {
  given: Given
  resolve(value: unknown): void
}

/**
 * Reads long answers in a worker: fetching one from where the browser keeps it holds up all pages, and so does the
 * browser when it frees a long text, some time after that has been parsed. Answers how each page reaches the worker.
 */
export function reader(): (page: Window & typeof globalThis) => Pick<Shell, 'parse' | 'bytesOf'> {
  const decoder = new TextDecoder()
  /** What the pages do without the worker. */
  const withouts = new Set<() => void>()
  let worker: Worker | undefined
  let isBroken = false
  let isAtWork = false

  function start() {
    const started = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })
    // Without a network it may not be on the phone yet.
    started.addEventListener('error', () => {
      isBroken = true
      for (const goOn of withouts) goOn()
    })
    return started
  }

  return (page) => {
    const orders: Order[] = []
    let port: MessagePort | undefined
    const readHere = async (given: Given): Promise<unknown> =>
      'arrayBuffer' in given
        ? new page.Uint8Array(await given.arrayBuffer())
        : (page.JSON.parse(decoder.decode(given)) as unknown)

    function connect() {
      // The channel is made in the page's realm, so that what comes through it are the page's own records and lists.
      const { port1, port2 } = new page.MessageChannel()
      port1.onmessage = ({ data }: MessageEvent<Answer>) => {
        isAtWork = true
        orders.shift()?.resolve('value' in data ? data.value : readHere(data.failed))
      }
      worker ??= start()
      worker.postMessage(null, [port2])
      const goOn = () => {
        for (const { given, resolve } of orders.splice(0)) resolve(readHere(given))
      }
      withouts.add(goOn)
      page.addEventListener('pagehide', () => withouts.delete(goOn))
      return port1
    }

    async function read(given: Given, size: number): Promise<unknown> {
      if (isBroken || size < SHORT) return readHere(given)
      port ??= connect()
      return new Promise((resolve) => {
        // Copying takes longer than reading. What a worker that may never come has taken along would be lost.
        port!.postMessage(given, isAtWork && !('arrayBuffer' in given) ? [given.buffer] : [])
        orders.push({ given, resolve })
      })
    }

    return {
      parse: (json) => read(json, json.length),
      bytesOf: (content) => read(content, content.size) as Promise<Uint8Array>,
    }
  }
}
