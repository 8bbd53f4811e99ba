import { action, createPagedResult } from '../../action'
import { filterRows, tableListAction } from '../../company/lists'
import { inspectionTemplateClasses, inspectionTemplates } from '../../dictionaries/records'

export const GetInspectionTemplateChildList = tableListAction(inspectionTemplateClasses)

export const GetPageList = action<Record<string, unknown> | null>(({ content, store, page }) =>
  createPagedResult(filterRows(store.table(inspectionTemplates).all(), content), page),
)
