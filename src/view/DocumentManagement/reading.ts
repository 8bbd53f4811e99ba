import { ApplicationEx } from '@/app/objectStorage'
import { type FileKind, fileKind, openFile, openPictures } from '@/components/openFile'
import { NativeUtil } from '@/native'
import type { StoredDocument } from '@/services/documents'

/** Whoever published the file may have written its type in capitals, and with or without a dot. */
const typeOf = ({ FileType }: Pick<StoredDocument, 'FileType'>) => (FileType ?? '').toLowerCase().replace(/^\./, '')

export const documentKind = (document: Pick<StoredDocument, 'FileType'>): FileKind => fileKind(typeOf(document))

/** Pictures show under the reader's name, as PDF files do. */
export function openDocument(document: Readonly<StoredDocument>) {
  const { DocName, DocUrl } = document
  const address = ApplicationEx.fillSourceHost(DocUrl)
  const kind = documentKind(document)
  if (kind === 'picture') openPictures([address], { watermar: true })
  else if (kind === 'pdf') NativeUtil.openPage('pdfVIew', { url: address })
  else return openFile(DocUrl, `${DocName}.${typeOf(document)}`)
}
