import { action } from '../../action'
import { type ChangesWish, sinceOf } from '../../company/changes'
import { designCheckItems } from '../../work/designInspections'

/** Phones name the templates of their batches, pages a single one. */
export const List = action<ChangesWish>(({ content, store }) => {
  const { DesignInspectionTemplateIDList: list, DesignInspectionTemplateID: single } = content ?? {}
  const wanted = new Set([list ?? single].flat())
  return store
    .table(designCheckItems)
    .changedSince(sinceOf(content))
    .filter((row) => wanted.has(row.DesignInspectionTemplateID))
})
