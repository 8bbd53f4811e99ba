import { takeApart } from './longAnswer'
import type { Head, Order, Place } from './protocol'

declare const self: {
  onmessage: (event: MessageEvent<Order>) => Promise<void>
  postMessage(message: null): void
}

self.onmessage = async ({ data: { content, options }, ports: [port] }) => {
  const send = (head: Head) => port!.postMessage(head)
  try {
    const { rows, ...head } = takeApart(await content.text(), options)
    port!.onmessage = ({ data }: MessageEvent<Place>) => port!.postMessage(rows(...data))
    send(head)
  } catch {
    send(null)
  }
}
self.postMessage(null)
