import type { DocumentFilter } from '../../../src/services/documents'
import { action } from '../../action'
import { filterRows } from '../../company/lists'
import { NO_ID } from '../../company/records'
import type { Store } from '../../store/store'
import { libraryDocuments, libraryDocumentTypes } from '../../work/documents'

/** The ids of a document type and of all types below it. */
function typesBelow(store: Store, DocTypeID: string): string[] {
  const children = store.table(libraryDocumentTypes).where({ ParentDocTypeID: DocTypeID })
  return [DocTypeID, ...children.flatMap((child) => typesBelow(store, child.DocTypeID))]
}

export const List = action<DocumentFilter>(({ content: { WayType, OrderBy, DocTypeID, DocName }, store }) => {
  const types = DocTypeID && DocTypeID !== NO_ID ? typesBelow(store, DocTypeID) : null
  return filterRows(store.table(libraryDocuments).all(), { WayType, OrderBy }).filter(
    (document) => (types?.includes(document.DocTypeID) ?? true) && document.DocName.includes(DocName ?? ''),
  )
})
