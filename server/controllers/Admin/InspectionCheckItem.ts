import { action } from '../../action'
import { type ChangesRequest, lastDownloadTime } from '../../company/changes'
import { filterRows } from '../../company/lists'
import { inspectionItems } from '../../dictionaries/records'

/** Phones ask for changes, pages for a part of the list. */
export const GetList = action<ChangesRequest>(({ content, store }) =>
  filterRows(store.table(inspectionItems).changedSince(lastDownloadTime(content)), content),
)
