import { parseResponseSlices } from './longAnswer'
import type { ParsedResponseHead, ParsingOrder, SlicePosition } from './protocol'

declare const self: {
  onmessage: (event: MessageEvent<ParsingOrder>) => Promise<void>
  postMessage(message: null): void
}

self.onmessage = async ({ data: { content, options }, ports: [port] }) => {
  const send = (head: ParsedResponseHead) => port!.postMessage(head)
  try {
    const { readSlice, ...head } = parseResponseSlices(await content.text(), options)
    port!.onmessage = ({ data }: MessageEvent<SlicePosition>) => port!.postMessage(readSlice(...data))
    send(head)
  } catch {
    send(null)
  }
}
self.postMessage(null)
