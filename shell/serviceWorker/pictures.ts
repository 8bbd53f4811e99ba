import { typeOf } from '../services/fileTypes'
import { FOREIGN_PIXELS_MOST, isUnpackable, pictureSize } from '../services/media/pictureSize'

/**
 * The application's own pictures. What people have uploaded may lie beside them, and a server also finds it under
 * "/%4dORV.Storage" or "//MORV.Storage".
 */
const OWN = /^(?!\/MORV\.(Api|Storage))(\/[\w@.-]+)+$/i
/** By this a page vouches for pictures of services that the installation has chosen: maps and cameras. */
const VOUCHED = 'strict-origin'
/** By this it says that a picture lies on the installation's own server, or in its storage. */
const OWN_SERVER = 'origin'

/** In bytes. */
const LARGEST = 100_000_000

/** Anybody may have named it in a record. */
export const isNamedPicture = ({ destination, referrerPolicy }: Request, { origin, pathname }: URL): boolean =>
  destination === 'image' && referrerPolicy !== VOUCHED && (origin !== location.origin || !OWN.test(pathname))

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
export async function namedPicture({ url: address, referrerPolicy }: Request): Promise<Response> {
  const ask = (cache: RequestCache) => fetch(address, { credentials: 'omit', cache })
  // The browser may keep a copy from before, without the leave that a storage gives only to those who ask for it.
  const answer = await ask('default').catch(() => ask('reload'))
  if (!answer.ok || !answer.body) return answer
  const picture = await new Response(answer.body.pipeThrough(upTo(LARGEST))).blob()
  const isOurs = referrerPolicy === OWN_SERVER || new URL(address).origin === location.origin
  const most = isOurs ? undefined : FOREIGN_PIXELS_MOST
  if (!isUnpackable(await pictureSize(picture), most)) return new Response(null, { status: 415 })
  return new Response(picture, { headers: { 'content-type': await typeOf(picture) } })
}
