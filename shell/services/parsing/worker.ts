import type { Answer, Given } from './protocol'

declare const self: {
  onmessage: (event: MessageEvent<null>) => void
}
/** Only workers have it. */
declare const FileReaderSync: new () => { readAsArrayBuffer(content: Blob): ArrayBuffer }

const decoder = new TextDecoder()

function answer(port: MessagePort, given: Given) {
  const send = (value: unknown, moved: ArrayBuffer[] = []) => port.postMessage({ value } satisfies Answer, moved)
  if (!(given instanceof Blob)) return send(JSON.parse(decoder.decode(given)))
  const bytes = new FileReaderSync().readAsArrayBuffer(given)
  send(new Uint8Array(bytes), [bytes])
}

/** Each web view has a port of its own. */
self.onmessage = ({ ports: [port] }) => {
  port!.onmessage = ({ data }: MessageEvent<Given>) => {
    try {
      answer(port!, data)
    } catch {
      port!.postMessage({ failed: data } satisfies Answer)
    }
  }
}
