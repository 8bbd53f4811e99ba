import { isShown, typeOf } from '../../shell/services/fileTypes'
import { contentTypeOf } from '../http/site'

const familyOf = (type: string) => type.split('/')[0]

/** Whether the content is what the end of the name promises, for all that a page shows by itself: pictures, film, sound, PDF. */
export async function isWhatItSays(name: string, content: Buffer): Promise<boolean> {
  const promised = contentTypeOf(name)
  if (!isShown(promised)) return true
  const type = await typeOf(new Blob([new Uint8Array(content)]))
  return promised === 'application/pdf' ? type === promised : familyOf(type) === familyOf(promised)
}
