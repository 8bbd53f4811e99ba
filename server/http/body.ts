import type { IncomingMessage } from 'node:http'

const MEGABYTE = 1_000_000
/** The largest request from an unknown sender, in bytes. Ten times the size of a report with its photo. */
const FOR_ANYBODY = 32 * MEGABYTE
/** In bytes, enough for some minutes of film. A larger limit could exhaust the memory, which holds the whole file. */
export const MAX_FILE_BYTES = 300 * MEGABYTE

export class BodyTooLarge extends Error {}

/**
 * Reads the whole body. Throws `BodyTooLarge` above 32 MB, or above 300 MB if `isKnown` accepts the sender by the start
 * of the body.
 */
export async function readBody(request: IncomingMessage, isKnown: (start: Buffer) => boolean): Promise<Buffer> {
  if (Number(request.headers['content-length']) > MAX_FILE_BYTES) throw new BodyTooLarge()
  const parts: Buffer[] = []
  let [size, most] = [0, FOR_ANYBODY]
  for await (const part of request as AsyncIterable<Buffer>) {
    parts.push(part)
    size += part.length
    if (size > most && most < MAX_FILE_BYTES && isKnown(parts[0]!)) most = MAX_FILE_BYTES
    if (size > most) throw new BodyTooLarge()
  }
  return Buffer.concat(parts, size)
}
