import { action } from '../../action'
import { flows, operateLogs } from '../../work/workflow/flows'

export const List = action<{ BusiessTableID: string }>(({ content: { BusiessTableID }, store }) =>
  store.table(flows).where({ BusinessTableID: BusiessTableID }).length
    ? store.table(operateLogs).where({ BusiessTableID })
    : [],
)
