/**
 * The bytes, from an offset, by which a file's type is recognised. The type that a file claims to have isn't trusted.
 */
const signatures: [type: string, offset: number, bytes: string][] = [
  ['image/jpeg', 0, '\xff\xd8\xff'],
  ['image/png', 0, '\x89PNG\r\n\x1a\n'],
  ['image/gif', 0, 'GIF8'],
  ['image/webp', 8, 'WEBP'],
  ['image/bmp', 0, 'BM'],
  ['application/pdf', 0, '%PDF-'],
  ['audio/wav', 8, 'WAVE'],
  ['audio/mpeg', 0, 'ID3'],
  ['audio/ogg', 0, 'OggS'],
  ['audio/amr', 0, '#!AMR'],
  ['video/webm', 0, '\x1a\x45\xdf\xa3'],
  ['application/zip', 0, 'PK\x03\x04'],
]
const HEAD = 16

/** Types of files that have "ftyp" at byte 4, by the letters after it. The first match counts. */
const boxes: [type: string, brand: RegExp][] = [
  ['image/avif', /^avi[fs]/],
  ['image/heic', /^(hei|hev|mif1|msf1)/],
  ['audio/mp4', /^M4[AB]/],
  ['video/mp4', /./],
]

function typeOfHead(head: string): string | undefined {
  if (head.slice(4, 8) === 'ftyp') return boxes.find(([, brand]) => brand.test(head.slice(8, 12)))?.[0]
  return signatures.find(([, offset, bytes]) => head.startsWith(bytes, offset))?.[0]
}

/** The type of all files that aren't recognised. Browsers neither run nor show them. */
export const UNKNOWN_FILE_TYPE = 'application/octet-stream'

/** Recognises the type of a file by its first bytes. */
export async function detectFileType(content: Blob): Promise<string> {
  const head = String.fromCharCode(...new Uint8Array(await content.slice(0, HEAD).arrayBuffer()))
  return typeOfHead(head) ?? UNKNOWN_FILE_TYPE
}

/** Whether a browser may show files of this type at their address. All others are only offered as downloads. */
export const isViewableFileType = (type: string) => /^(image|video|audio)\//.test(type) || type === 'application/pdf'
