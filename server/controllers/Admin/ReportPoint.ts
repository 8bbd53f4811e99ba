import type { NewReportPoint } from '../../../src/services/imageProgress/records'
import { action, type SignedCall } from '../../action'
import { projectsOfOrganisation } from '../../company/access'
import { type ChangesRequest, lastDownloadTime } from '../../company/changes'
import { omitFields } from '../../company/lists'
import {
  addReportPoints,
  deleteReportPoint,
  findReportPoints,
  reportPoints,
  type StoredReportPoint,
} from '../../work/imageProgress'

const bare = <Point extends StoredReportPoint>(point: Point) => omitFields(point, 'ReportPointBuildingList', 'sentWith')

function changedPoints({ content, store, asker }: SignedCall<ChangesRequest>, projectIds: readonly string[]) {
  const mine = new Set(projectsOfOrganisation(store, asker.organisation).map(({ ProID }) => ProID))
  return store
    .table(reportPoints)
    .changedSince(lastDownloadTime(content))
    .filter(({ ProjectID }) => mine.has(ProjectID) && projectIds.includes(ProjectID))
}

/**
 * The synchronisation sends project ids and gets the points that have changed. Pages send a filter and get all points
 * that match it.
 */
export const List = action<ChangesRequest>((call) => {
  const projectIds = call.content?.ProjectIDList as string[] | undefined
  return (projectIds ? changedPoints(call, projectIds) : findReportPoints(call, call.content)).map(bare)
})

export const GetList = action<ChangesRequest>((call) => findReportPoints(call, call.content).map(bare))
export const List2 = action<ChangesRequest>((call) =>
  findReportPoints(call, call.content).map((point) => omitFields(point, 'sentWith')),
)
export const Create2 = action<NewReportPoint[]>((call) => {
  addReportPoints(call, call.content)
})
export const Delete = action<string>((call) => {
  deleteReportPoint(call, call.content)
})
