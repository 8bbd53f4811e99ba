import { action } from '../../action'
import { type ChangesRequest, lastDownloadTime } from '../../company/changes'
import { filterRows } from '../../company/lists'
import { measureItems } from '../../dictionaries/records'

/** The synchronisation sends the time of its last download, pages send a filter. */
export const GetList = action<ChangesRequest>(({ content, store }) =>
  filterRows(store.table(measureItems).changedSince(lastDownloadTime(content)), content),
)
