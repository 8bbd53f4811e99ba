import { action, paged } from '../../action'
import { filtered, listOf } from '../../company/lists'
import { inspectionClasses, inspectionTemplates } from '../../dictionaries/records'

export const GetInspectionTemplateChildList = listOf(inspectionClasses)

export const GetPageList = action<Record<string, unknown> | null>(({ content, store, page }) =>
  paged(filtered(store.table(inspectionTemplates).all(), content), page),
)
