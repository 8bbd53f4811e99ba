import { typeOf } from '../services/fileTypes'
import { isUnpackable, pictureSize } from '../services/media/pictureSize'

/** Where the server gives out what people have uploaded, unless its storage has an address of its own. */
const UPLOADS = /^\/MORV\.(Api|Storage)/i
/** By this a page vouches for pictures of services that the installation has chosen: maps and cameras. */
const VOUCHED = 'strict-origin'

/** In bytes. */
const LARGEST = 100_000_000

/** Anybody may have named it in a record. */
export const isNamedPicture = ({ destination, referrerPolicy }: Request, { origin, pathname }: URL): boolean =>
  destination === 'image' && referrerPolicy !== VOUCHED && (origin !== location.origin || UPLOADS.test(pathname))

/** A server may send without an end. */
function upTo(most: number) {
  let size = 0
  return new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(chunk, controller) {
      size += chunk.length
      if (size > most) controller.error(new Error('larger than any picture'))
      else controller.enqueue(chunk)
    },
  })
}

/**
 * A few kilobytes can fill the phone's memory, and a drawing that consists of itself holds up all of its pages. So a page
 * gets only photos whose size is known; those of another server, only where that lets others read them.
 */
export async function namedPicture(address: string): Promise<Response> {
  const answer = await fetch(address, { credentials: 'omit' })
  if (!answer.ok || !answer.body) return answer
  const picture = await new Response(answer.body.pipeThrough(upTo(LARGEST))).blob()
  if (!isUnpackable(await pictureSize(picture))) return new Response(null, { status: 415 })
  return new Response(picture, { headers: { 'content-type': await typeOf(picture) } })
}
