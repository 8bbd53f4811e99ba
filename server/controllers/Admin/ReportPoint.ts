import { action } from '../../action'
import { projectsOf } from '../../company/access'
import { type ChangesWish, sinceOf } from '../../company/changes'
import { filtered } from '../../company/lists'
import { reportPoints } from '../../work/imageProgress'

/** Phones name their projects, pages a section. */
export const List = action<ChangesWish>(({ content, store, asker }) => {
  const mine = new Set(projectsOf(store, asker.organisation).map(({ ProID }) => ProID))
  const wanted = new Set((content?.ProjectIDList as string[] | undefined) ?? mine)
  const points = store.table(reportPoints).changedSince(sinceOf(content))
  return filtered(points.filter(({ ProjectID }) => mine.has(ProjectID) && wanted.has(ProjectID)), content)
})
