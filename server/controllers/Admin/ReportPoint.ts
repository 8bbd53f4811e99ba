import type { NewReportPoint } from '../../../src/services/imageProgress/records'
import { action, type SignedCall } from '../../action'
import { projectsOf } from '../../company/access'
import { type ChangesWish, sinceOf } from '../../company/changes'
import { without } from '../../company/lists'
import { addPoints, deletePoint, findPoints, reportPoints, type StoredReportPoint } from '../../work/imageProgress'

const bare = <Point extends StoredReportPoint>(point: Point) => without(point, 'ReportPointBuildingList', 'sentWith')

function changedPoints({ content, store, asker }: SignedCall<ChangesWish>, wanted: readonly string[]) {
  const mine = new Set(projectsOf(store, asker.organisation).map(({ ProID }) => ProID))
  return store
    .table(reportPoints)
    .changedSince(sinceOf(content))
    .filter(({ ProjectID }) => mine.has(ProjectID) && wanted.includes(ProjectID))
}

/** Phones name their projects, pages a section. */
export const List = action<ChangesWish>((call) => {
  const wanted = call.content?.ProjectIDList as string[] | undefined
  return (wanted ? changedPoints(call, wanted) : findPoints(call, call.content)).map(bare)
})

export const GetList = action<ChangesWish>((call) => findPoints(call, call.content).map(bare))
export const List2 = action<ChangesWish>((call) =>
  findPoints(call, call.content).map((point) => without(point, 'sentWith')),
)
export const Create2 = action<NewReportPoint[]>((call) => {
  addPoints(call, call.content)
})
export const Delete = action<string>((call) => {
  deletePoint(call, call.content)
})
