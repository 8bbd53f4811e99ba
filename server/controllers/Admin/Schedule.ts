import type { NodeDecision, NodeReport } from '../../../src/services/progressPlans/records'
import { distinct, groupBy } from '../../../src/utils/lists'
import { action, timeWithDashes, createPagedResult, throwRefusal } from '../../action'
import { requireProject } from '../../company/access'
import { reportAction as reportOf } from '../../figures/report'
import { countPlanNodePunctuality, planNodeCountsByPlace } from '../../figures/schedules'
import { startOfDay } from '../../times'
import {
  decideOnPlanNodeReport,
  countNodesByPunctuality,
  listPlanNodesOfPerson,
  findNodeRecordings,
  reportOnPlanNode,
  scheduleItems,
} from '../../work/progressPlans'

/** The previous calendar month, for requests without a period. */
function lastMonth() {
  const first = (months: number) => startOfDay(Date.now(), { months, day: 1 })
  return { StartTime: timeWithDashes(first(-1)), EndTime: timeWithDashes(first(0) - 1000) }
}

export const GetScheduleCount = reportOf('800709', (call) =>
  countPlanNodePunctuality({ ...call, content: { ...lastMonth(), ...call.content } }),
)
export const GetScheduleCountList = reportOf('800709', planNodeCountsByPlace)

export const GetBuildingPlan = action<{ ProjectID: string }>((call) => {
  const { ProID } = requireProject(call, call.content.ProjectID)
  const plans = groupBy(call.store.table(scheduleItems).where({ ProID }), ({ ScheduleID }) => ScheduleID)
  return Array.from(plans, ([ScheduleID, nodes]) => {
    const { rate, late } = countNodesByPunctuality(nodes)
    return { ScheduleID, BuildingName: nodes[0]!.BuildingName, OnTimeRate: rate, DelayCount: late }
  })
})

/** Ignores the filter `Status`: all sample plans are in force. */
export const GetSchedulePageList = action<{ ProID: string }>((call) => {
  const { ProID } = requireProject(call, call.content.ProID)
  const plans = distinct(call.store.table(scheduleItems).where({ ProID }), 'ScheduleID')
  return createPagedResult(
    plans.map(({ ScheduleID, ScheduleName }) => ({ ScheduleID, ScheduleName })),
    call.page,
  )
})

export const GetScheduleItemList = action<{ ScheduleID: string }>(({ content: { ScheduleID }, store }) =>
  store
    .table(scheduleItems)
    .where({ ScheduleID })
    .sort((one, other) => one.CompleteTime.localeCompare(other.CompleteTime)),
)

export const GetSingleScheduleItemDetails = action<string>(({ content, store }) => {
  const node = store.table(scheduleItems).get(content) ?? throwRefusal('该节点不存在')
  return {
    BuildingName: node.BuildingName,
    ScheduleItemModel: node,
    ScheduleItemRecordingList: findNodeRecordings(store, content).map(({ images, ...model }) => ({
      ScheduleItemRecordingModel: model,
      ScheduleItemRecordingImgList: images,
    })),
  }
})

export const GetScheduleItemPageList = action<{ AuditDimension: number }>(({ content, store, asker, page }) =>
  createPagedResult(listPlanNodesOfPerson(store, asker.account.ID, content.AuditDimension), page),
)

export const ProgressReport = action<NodeReport>((call) => {
  reportOnPlanNode(call)
})
export const Approved = action<NodeDecision>((call) => {
  decideOnPlanNodeReport(call, true)
})
export const Reject = action<NodeDecision>((call) => {
  decideOnPlanNodeReport(call, false)
})
