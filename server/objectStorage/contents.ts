import { isViewableFileType, detectFileType } from '../../shell/services/fileTypes'
import { contentTypeOf } from '../http/site'

const familyOf = (type: string) => type.split('/')[0]

/**
 * Whether a file whose name claims a picture, film, sound or PDF really contains one. Always true for other names: the
 * application only offers those files as downloads.
 */
export async function hasClaimedType(name: string, content: Buffer): Promise<boolean> {
  const promised = contentTypeOf(name)
  if (!isViewableFileType(promised)) return true
  const type = await detectFileType(new Blob([new Uint8Array(content)]))
  return promised === 'application/pdf' ? type === promised : familyOf(type) === familyOf(promised)
}
