import { action } from '../../action'
import { type ChangesRequest, lastDownloadTime } from '../../company/changes'
import { filterRows } from '../../company/lists'
import { measureItems } from '../../dictionaries/records'

/** Phones ask for changes, pages for a part of the list. */
export const GetList = action<ChangesRequest>(({ content, store }) =>
  filterRows(store.table(measureItems).changedSince(lastDownloadTime(content)), content),
)
