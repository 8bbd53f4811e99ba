import { action } from '../../action'
import type { Project } from '../../company/records'
import { foundationPitFigures, foundationPitRegions } from '../../figures/foundationPits'
import { report } from '../../figures/report'
import { acceptanceViews, measureViews, problemViews, projectOf, regionOf, scheduleViews } from '../../figures/views'
import { staffWorkload, type WorkloadWish } from '../../figures/workload'

export const GetFoundationPitCount = report('800708', foundationPitFigures)
export const GetFoundationPitSchemeRegionList = report('800708', foundationPitRegions)

export const GetStaffWorkloadCount = action<WorkloadWish>((call) => {
  call.asker.need('800139')
  return staffWorkload(call)
})

export const GetRegionScheduleProjectCount = scheduleViews.places(regionOf)
export const GetScheduleProjectCount = scheduleViews.places(projectOf)

export const GetRegionCheckProblemProjectCount = problemViews.places(regionOf)
export const GetCheckProblemProjectCount = problemViews.places(projectOf)
export const GetRectificationCheckProblemProjectCount = problemViews.ofFirm.places(projectOf)

const dated = (Date: string) => ({ Date })
export const GetMeasureGroupCount = measureViews.places(regionOf)
export const GetMeasureGroupProjectCount = measureViews.places(projectOf)
export const GetOrgMeasureGroupProjectCount = measureViews.ofFirm.places(projectOf)
export const GetMonMeasureTendencyCount = measureViews.months(dated)
export const GetOrgMonMeasureTendencyCount = measureViews.ofFirm.months(dated)

/** The punctuality of acceptances has names of its own for all fields. */
const region = (project: Project) => {
  const { OrgID: ID, OrgName: Name } = regionOf(project)
  return { ID, Name }
}
const place = ({ ProID: ID, ProName: Name, ParentProID: PID, ParentProName: PName }: Project) => ({
  ID,
  Name,
  PID,
  PName,
})
const named = (Name: string) => ({ Name })
export const GetRegionProcessAcceptanceTimelyPassRate = acceptanceViews.places(region)
export const GetProcessAcceptanceTimelyPassRate = acceptanceViews.places(place)
export const GetCreateOrgProcessAcceptanceTimelyPassRate = acceptanceViews.ofFirm.places(place)
export const GetMonProcessAcceptanceTimelyPassRate = acceptanceViews.months(named)
export const GetOrgMonProcessAcceptanceTimelyPassRate = acceptanceViews.ofFirm.months(named)
