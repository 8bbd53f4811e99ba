import { action } from '../../action'
import { operateLogs } from '../../work/approvals'

export const List = action<{ BusiessTableID: string }>(({ content, store }) =>
  store.table(operateLogs).where({ BusiessTableID: content.BusiessTableID }))
