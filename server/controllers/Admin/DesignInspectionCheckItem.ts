import { action } from '../../action'
import { type ChangesRequest, lastDownloadTime } from '../../company/changes'
import { designCheckItems } from '../../work/designInspections'

/** The synchronisation sends a list of template ids, pages send a single id. */
export const List = action<ChangesRequest>(({ content, store }) => {
  const { DesignInspectionTemplateIDList: list, DesignInspectionTemplateID: single } = content ?? {}
  const wanted = new Set([list ?? single].flat())
  return store
    .table(designCheckItems)
    .changedSince(lastDownloadTime(content))
    .filter((row) => wanted.has(row.DesignInspectionTemplateID))
})
