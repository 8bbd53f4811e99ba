export const DEFAULT_ATTACHMENT_TYPES: readonly string[] = [
  'rar',
  'zip',
  'jpg',
  'jpeg',
  'png',
  'ppt',
  'pptx',
  'dwg',
  'xls',
  'xlsx',
  'doc',
  'docx',
  'pdf',
  'csv',
]

const OFFICE = ['D0CF11E0']

/** The first bytes of each file type, in hexadecimal. */
const signatures: Record<string, string[]> = {
  jpg: ['FFD8FF'],
  png: ['89504E47'],
  gif: ['47494638'],
  tif: ['49492A00'],
  bmp: ['424D'],
  dwg: ['41433130'],
  psd: ['38425053'],
  rtf: ['7B5C727466'],
  dbx: ['CFAD12FEC5FD746F'],
  pst: ['2142444E'],
  xls: OFFICE,
  xlsx: OFFICE,
  doc: OFFICE,
  docx: OFFICE,
  ppt: OFFICE,
  pptx: OFFICE,
  csv: OFFICE,
  mdb: ['5374616E64617264204A'],
  wpd: ['FF575043'],
  pdf: ['255044462D'],
  zip: ['504B0304'],
  rar: ['52617221'],
  wav: ['57415645'],
  avi: ['41564920'],
  ram: ['2E7261FD'],
  mpg: ['000001BA', '000001B3'],
}

const MAX_SIGNATURE_BYTES = 10

async function beginningOf(file: Blob): Promise<string> {
  const bytes = new Uint8Array(await file.slice(0, MAX_SIGNATURE_BYTES).arrayBuffer())
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0'))
    .join('')
    .toUpperCase()
}

/** Returns which of the allowed types a file has, by its extension or else by its first bytes; null if it has none. */
export async function findAllowedFileType(file: File, allowed: readonly string[]): Promise<string | null> {
  const extension = file.name.split('.').at(-1)!.toLowerCase()
  if (allowed.includes(extension)) return extension
  const beginning = await beginningOf(file)
  return allowed.find((type) => signatures[type.toLowerCase()]?.some((each) => beginning.startsWith(each))) ?? null
}
