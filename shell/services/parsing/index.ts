import type { Shell } from '../../types'
import type { Parsed } from './protocol'

/** Bytes that a page reads in less time than their way to the worker takes. */
const SHORT = 1 << 14

interface Order {
  json: Uint8Array
  resolve(value: unknown): void
  reject(error: Error): void
}

/**
 * Parses in a worker: some time after a long text has been read, the browser frees it, which would hold up all pages.
 * Answers how each page reaches the worker.
 */
export function parser(): (page: Window & typeof globalThis) => Shell['parse'] {
  const decoder = new TextDecoder()
  /** What the pages do without the worker. */
  const withouts = new Set<() => void>()
  let worker: Worker | undefined
  let isBroken = false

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
    const parseHere = (json: Uint8Array): unknown => page.JSON.parse(decoder.decode(json))

    function connect() {
      // The channel is made in the page's realm, so that what comes through it are the page's own records and lists.
      const { port1, port2 } = new page.MessageChannel()
      port1.onmessage = ({ data }: MessageEvent<Parsed>) => {
        const order = orders.shift()
        if ('value' in data) order?.resolve(data.value)
        else order?.reject(new SyntaxError(data.error))
      }
      worker ??= start()
      worker.postMessage(null, [port2])
      const goOn = () => {
        for (const { json, resolve } of orders.splice(0)) resolve(Promise.resolve(json).then(parseHere))
      }
      withouts.add(goOn)
      page.addEventListener('pagehide', () => withouts.delete(goOn))
      return port1
    }

    return async (json) => {
      if (isBroken || json.length < SHORT) return parseHere(json)
      port ??= connect()
      return new Promise((resolve, reject) => {
        port!.postMessage(json)
        orders.push({ json, resolve, reject })
      })
    }
  }
}
