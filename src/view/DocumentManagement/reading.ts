import { ApplicationEx } from '@/app/objectStorage'
import { NativeUtil } from '@/native'
import type { StoredDocument } from '@/services/documents'
import { fileKindOfExtension, openPictures } from '@/services/openFile'

/** Returns the icon of a PDF file, or of a JPEG or PNG picture. Empty for other kinds. */
export function documentIconOf({ FileType }: Pick<StoredDocument, 'FileType'>): string {
  if (FileType?.includes('pdf')) return 'icon-file-pdf'
  return /jpe?g|png/.test(FileType ?? '') ? 'icon-file-picture' : ''
}

/**
 * Opens a picture or a PDF file, and ignores other kinds. Pictures get a watermark with the user's name, as PDF files
 * do.
 */
export function openPictureOrPdf({ DocUrl, FileType }: Readonly<StoredDocument>) {
  const address = ApplicationEx.fillSourceHost(DocUrl)
  const kind = fileKindOfExtension(FileType?.replace(/^\./, ''))
  if (kind === 'picture') openPictures([address], { watermar: true })
  else if (kind === 'pdf') NativeUtil.openPage('pdfVIew', { url: address })
}
