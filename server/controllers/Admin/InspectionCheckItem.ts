import { action } from '../../action'
import { type ChangesWish, sinceOf } from '../../company/changes'
import { filtered } from '../../company/lists'
import { inspectionItems } from '../../dictionaries/records'

/** Phones ask for changes, pages for a part of the list. */
export const GetList = action<ChangesWish>(({ content, store }) =>
  filtered(store.table(inspectionItems).changedSince(sinceOf(content)), content),
)
