import type { Parsed } from './protocol'

declare const self: {
  onmessage: (event: MessageEvent<null>) => void
}

const decoder = new TextDecoder()

function parsed(json: Uint8Array): Parsed {
  try {
    return { value: JSON.parse(decoder.decode(json)) }
  } catch (error) {
    return { error: (error as Error).message }
  }
}

/** Each web view has a port of its own. */
self.onmessage = ({ ports: [port] }) => {
  port!.onmessage = ({ data }: MessageEvent<Uint8Array>) => port!.postMessage(parsed(data))
}
