import { action } from '../../action'
import type { Project } from '../../company/records'
import { foundationPitFigures, pitCountsByRegion } from '../../figures/foundationPits'
import { reportAction } from '../../figures/report'
import {
  acceptanceViews,
  measureViews,
  problemViews,
  chartProjectFields,
  chartRegionFields,
  scheduleViews,
} from '../../figures/views'
import { staffWorkload, type WorkloadFilter } from '../../figures/workload'

export const GetFoundationPitCount = reportAction('800708', foundationPitFigures)
export const GetFoundationPitSchemeRegionList = reportAction('800708', pitCountsByRegion)

export const GetStaffWorkloadCount = action<WorkloadFilter>((call) => {
  call.asker.requireRight('800139')
  return staffWorkload(call)
})

export const GetRegionScheduleProjectCount = scheduleViews.places(chartRegionFields)
export const GetScheduleProjectCount = scheduleViews.places(chartProjectFields)

export const GetRegionCheckProblemProjectCount = problemViews.places(chartRegionFields)
export const GetCheckProblemProjectCount = problemViews.places(chartProjectFields)
export const GetRectificationCheckProblemProjectCount = problemViews.ofFirm.places(chartProjectFields)

const dated = (Date: string) => ({ Date })
export const GetMeasureGroupCount = measureViews.places(chartRegionFields)
export const GetMeasureGroupProjectCount = measureViews.places(chartProjectFields)
export const GetOrgMeasureGroupProjectCount = measureViews.ofFirm.places(chartProjectFields)
export const GetMonMeasureTendencyCount = measureViews.months(dated)
export const GetOrgMonMeasureTendencyCount = measureViews.ofFirm.months(dated)

/** The chart views of acceptances name regions and projects by other fields than all other chart views. */
const region = (project: Project) => {
  const { OrgID: ID, OrgName: Name } = chartRegionFields(project)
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
