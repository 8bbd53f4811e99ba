import { action } from '../../action'
import { approvalFlows, operateLogs } from '../../work/workflow/flows'

export const List = action<{ BusiessTableID: string }>(({ content: { BusiessTableID }, store }) =>
  store.table(approvalFlows).where({ BusinessTableID: BusiessTableID }).length
    ? store.table(operateLogs).where({ BusiessTableID })
    : [],
)
