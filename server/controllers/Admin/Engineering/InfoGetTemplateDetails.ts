import { action } from '../../../action'
import { findCollectionTemplateColumns } from '../../../work/informationCollection'

export const List = action<{ IGTID?: string }>(({ content, store }) =>
  findCollectionTemplateColumns(store, content?.IGTID ?? ''),
)
