import type { IncomingMessage } from 'node:http'

const MEGABYTE = 1_000_000
/** A report with its photo has a tenth of it. */
const FOR_ANYBODY = 32 * MEGABYTE
/** Some minutes of film; each copy of it takes as much memory again. */
export const LARGEST_FILE = 300 * MEGABYTE

export class TooLarge extends Error {}

/** The whole body. A large one is read only for somebody who is known by how it begins, or by the address. */
export async function readBody(request: IncomingMessage, isKnown: (start: Buffer) => boolean): Promise<Buffer> {
  if (Number(request.headers['content-length']) > LARGEST_FILE) throw new TooLarge()
  const parts: Buffer[] = []
  let [size, most] = [0, FOR_ANYBODY]
  for await (const part of request as AsyncIterable<Buffer>) {
    parts.push(part)
    size += part.length
    if (size > most && most < LARGEST_FILE && isKnown(parts[0]!)) most = LARGEST_FILE
    if (size > most) throw new TooLarge()
  }
  return Buffer.concat(parts, size)
}
