import { ApplicationEx } from '@/app/objectStorage'
import { NativeUtil } from '@/native'
import type { StoredDocument } from '@/services/documents'
import { kindOfType, openPictures } from '@/services/openFile'

/** Other kinds are listed without a sign of their own. */
export function iconOf({ FileType }: Pick<StoredDocument, 'FileType'>): string {
  if (FileType?.includes('pdf')) return 'icon-file-pdf'
  return /jpe?g|png/.test(FileType ?? '') ? 'icon-file-picture' : ''
}

/** Pictures and PDF files can be read here; pictures show under the reader's name, as PDF files do. */
export function openDocument({ DocUrl, FileType }: Readonly<StoredDocument>) {
  const address = ApplicationEx.fillSourceHost(DocUrl)
  const kind = kindOfType(FileType?.replace(/^\./, ''))
  if (kind === 'picture') openPictures([address], { watermar: true })
  else if (kind === 'pdf') NativeUtil.openPage('pdfVIew', { url: address })
}
