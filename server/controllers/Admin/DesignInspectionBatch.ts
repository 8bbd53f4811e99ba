import type { CompanyBatchFilter } from '../../../src/services/designInspection/lists'
import { type Action, action, createPagedResult, throwRefusal } from '../../action'
import { type ChangesRequest, changedRowsForUser, lastDownloadTime } from '../../company/changes'
import { filterRows } from '../../company/lists'
import type { TableDefinition } from '../../store/table'
import { departmentAccounts, designBatches, designPositions } from '../../work/designInspections'

export const List = action<ChangesRequest>((call) => changedRowsForUser(call, designBatches, 'ParentProjectID'))

/** An action that returns the rows of the requested batches that have changed since the last download. */
const batchChangesAction = <Row extends { DesignInspectionBatchID: string }>(table: TableDefinition<Row>): Action =>
  action<ChangesRequest>(({ content, store }) => {
    const wanted = new Set(content?.DesignInspectionBatchIDList as string[] | undefined)
    return store
      .table(table)
      .changedSince(lastDownloadTime(content))
      .filter((row) => wanted.has(row.DesignInspectionBatchID))
  })

export const PositionList = batchChangesAction(designPositions)
export const SynchronizeDepartmentAccountList = batchChangesAction(departmentAccounts)

export const GetChekProblemPageAuthority = action<CompanyBatchFilter>(({ content, store, page }) => {
  const { OrderBy, CheckType, RegionOrgID } = content
  return createPagedResult(filterRows(store.table(designBatches).all(), { OrderBy, CheckType, RegionOrgID }), page)
})

export const GetDesignInspectionBatchInfos = action<string>(({ content: DesignInspectionBatchID, store }) => ({
  BatchModel: store.table(designBatches).get(DesignInspectionBatchID) ?? throwRefusal('该巡检批次已被删除'),
  DepartmentAccountModelList: store.table(departmentAccounts).where({ DesignInspectionBatchID }),
}))
