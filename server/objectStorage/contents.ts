import { isShown, typeOf } from '../../shell/services/fileTypes'
import { contentTypeOf } from '../http/site'

const familyOf = (type: string) => type.split('/')[0]

/**
 * Whether a file's content has the type that its name claims. Only checks types that browsers show directly: pictures,
 * film, sound and PDF.
 */
export async function isWhatItSays(name: string, content: Buffer): Promise<boolean> {
  const promised = contentTypeOf(name)
  if (!isShown(promised)) return true
  const type = await typeOf(new Blob([new Uint8Array(content)]))
  return promised === 'application/pdf' ? type === promised : familyOf(type) === familyOf(promised)
}
