import { action } from '../../action'
import { projectPics } from '../../dictionaries/records'

/** Null where there is no such drawing. */
export const LoadProjectPic = action<string>(({ content, store }) => store.table(projectPics).get(content ?? '') ?? null)
