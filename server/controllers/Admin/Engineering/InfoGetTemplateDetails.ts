import { action } from '../../../action'
import { findTemplateColumns } from '../../../work/informationCollection'

export const List = action<{ IGTID?: string }>(({ content, store }) => findTemplateColumns(store, content?.IGTID ?? ''))
