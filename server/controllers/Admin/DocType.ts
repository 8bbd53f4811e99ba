import type { DocumentFilter } from '../../../src/services/documents'
import { action } from '../../action'
import { filterRows } from '../../company/lists'
import { libraryDocumentTypes } from '../../work/documents'

export const List = action<DocumentFilter>(({ content: { WayType, OrderBy }, store }) =>
  filterRows(store.table(libraryDocumentTypes).all(), { WayType, OrderBy }),
)
