import { detectFileType } from '../services/fileTypes'
import { MAX_FOREIGN_PICTURE_PIXELS, pictureFitsInMemory, readPictureSize } from '../services/media/pictureSize'

/**
 * Paths of the application's own pictures. Uploaded pictures don't match, even if their path is written as
 * "/%4dORV.Storage" or "//MORV.Storage", which servers accept as well.
 */
const OWN = /^(?!\/MORV\.(Api|Storage))(\/[\w@.-]+)+$/i
/**
 * The referrer policy with which a page marks pictures of services that the installation has chosen: maps and cameras.
 */
const VOUCHED = 'strict-origin'
/** The referrer policy with which a page marks pictures on the installation's own server or storage. */
const OWN_SERVER = 'origin'

const MAX_PICTURE_BYTES = 100_000_000

/** Whether a record may have named the picture's address: any user could have written it there. */
export const isPictureFromRecord = ({ destination, referrerPolicy }: Request, { origin, pathname }: URL): boolean =>
  destination === 'image' && referrerPolicy !== VOUCHED && (origin !== location.origin || !OWN.test(pathname))

/** Ends a download with an error after this many bytes: a server may send without end. */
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
 * Fetches a picture that a record names. Refuses pictures with too many pixels, as even a small file can fill the
 * phone's memory, and files whose pixels can't be counted, such as SVG drawings, which can block all pages. Pictures of
 * other servers come only if the server allows other sites to read them.
 */
export async function fetchPictureFromRecord({ url: address, referrerPolicy }: Request): Promise<Response> {
  const ask = (cache: RequestCache) => fetch(address, { credentials: 'omit', cache })
  // Asks the server again after a failure: the copy in the browser's cache may lack the CORS header.
  const answer = await ask('default').catch(() => ask('reload'))
  if (!answer.ok || !answer.body) return answer
  const picture = await new Response(answer.body.pipeThrough(upTo(MAX_PICTURE_BYTES))).blob()
  const isOurs = referrerPolicy === OWN_SERVER || new URL(address).origin === location.origin
  const most = isOurs ? undefined : MAX_FOREIGN_PICTURE_PIXELS
  if (!pictureFitsInMemory(await readPictureSize(picture), most)) return new Response(null, { status: 415 })
  return new Response(picture, { headers: { 'content-type': await detectFileType(picture) } })
}
