import { action } from '../../action'
import { type ChangesRequest, lastDownloadTime } from '../../company/changes'
import { designCheckItems } from '../../work/designInspections'

/** Phones name the templates of their batches, pages a single one. */
export const List = action<ChangesRequest>(({ content, store }) => {
  const { DesignInspectionTemplateIDList: list, DesignInspectionTemplateID: single } = content ?? {}
  const wanted = new Set([list ?? single].flat())
  return store
    .table(designCheckItems)
    .changedSince(lastDownloadTime(content))
    .filter((row) => wanted.has(row.DesignInspectionTemplateID))
})
