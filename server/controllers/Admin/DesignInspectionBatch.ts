import { type Action, action } from '../../action'
import { type ChangesWish, newsOf, sinceOf } from '../../company/changes'
import type { TableDefinition } from '../../store/table'
import { departmentAccounts, designBatches, designPositions } from '../../work/designInspections'

export const List = action<ChangesWish>(call => newsOf(call, designBatches, 'ParentProjectID'))

/** What changed in the named batches. */
const ofBatches = <Row extends { DesignInspectionBatchID: string }>(table: TableDefinition<Row>): Action =>
  action<ChangesWish>(({ content, store }) => {
    const wanted = new Set(content?.DesignInspectionBatchIDList as string[] | undefined)
    return store.table(table).changedSince(sinceOf(content)).filter(row => wanted.has(row.DesignInspectionBatchID))
  })

export const PositionList = ofBatches(designPositions)
export const SynchronizeDepartmentAccountList = ofBatches(departmentAccounts)
