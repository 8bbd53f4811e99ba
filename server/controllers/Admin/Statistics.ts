import { action } from '../../action'
import type { Project } from '../../company/records'
import { countReportedPitsByState, pitCountsByRegion } from '../../figures/foundationPits'
import { reportAction } from '../../figures/report'
import {
  acceptanceChartActions,
  measureChartActions,
  problemChartActions,
  chartProjectFields,
  chartRegionFields,
  scheduleChartActions,
} from '../../figures/views'
import { countStaffWorkload, type WorkloadFilter } from '../../figures/workload'

export const GetFoundationPitCount = reportAction('800708', countReportedPitsByState)
export const GetFoundationPitSchemeRegionList = reportAction('800708', pitCountsByRegion)

export const GetStaffWorkloadCount = action<WorkloadFilter>((call) => {
  call.asker.requireRight('800139')
  return countStaffWorkload(call)
})

export const GetRegionScheduleProjectCount = scheduleChartActions.places(chartRegionFields)
export const GetScheduleProjectCount = scheduleChartActions.places(chartProjectFields)

export const GetRegionCheckProblemProjectCount = problemChartActions.places(chartRegionFields)
export const GetCheckProblemProjectCount = problemChartActions.places(chartProjectFields)
export const GetRectificationCheckProblemProjectCount = problemChartActions.ofFirm.places(chartProjectFields)

const dated = (Date: string) => ({ Date })
export const GetMeasureGroupCount = measureChartActions.places(chartRegionFields)
export const GetMeasureGroupProjectCount = measureChartActions.places(chartProjectFields)
export const GetOrgMeasureGroupProjectCount = measureChartActions.ofFirm.places(chartProjectFields)
export const GetMonMeasureTendencyCount = measureChartActions.months(dated)
export const GetOrgMonMeasureTendencyCount = measureChartActions.ofFirm.months(dated)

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
export const GetRegionProcessAcceptanceTimelyPassRate = acceptanceChartActions.places(region)
export const GetProcessAcceptanceTimelyPassRate = acceptanceChartActions.places(place)
export const GetCreateOrgProcessAcceptanceTimelyPassRate = acceptanceChartActions.ofFirm.places(place)
export const GetMonProcessAcceptanceTimelyPassRate = acceptanceChartActions.months(named)
export const GetOrgMonProcessAcceptanceTimelyPassRate = acceptanceChartActions.ofFirm.months(named)
