import type { DocumentFilter } from '../../../src/services/documents'
import { action } from '../../action'
import { filtered } from '../../company/lists'
import { documentTypes } from '../../work/documents'

export const List = action<DocumentFilter>(({ content: { WayType, OrderBy }, store }) =>
  filtered(store.table(documentTypes).all(), { WayType, OrderBy }),
)
