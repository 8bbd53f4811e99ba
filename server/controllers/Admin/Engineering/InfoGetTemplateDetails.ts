import { action } from '../../../action'
import { columnsOf } from '../../../work/informationCollection'

export const List = action<{ IGTID?: string }>(({ content, store }) => columnsOf(store, content?.IGTID ?? ''))
