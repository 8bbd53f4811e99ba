import { action } from '../../action'
import { type ChangesWish, newsOf } from '../../company/changes'
import { zeroId } from '../../company/records'
import { acceptanceFigures } from '../../figures/areas'
import { report } from '../../figures/report'
import { type AcceptanceWish, apply, applyAgain, decide, processAcceptances } from '../../work/processAcceptances'

export const BatchCreate = action<AcceptanceWish[]>(call => call.content.map(wish => apply(call, wish)))
export const BatchUpdate = action<AcceptanceWish[]>(call => call.content.map(wish => applyAgain(call, wish)))
export const Accepting = action<AcceptanceWish[]>(call => call.content.map(wish => decide(call, wish)))

const wantedOf = (content: ChangesWish) => new Set(content?.ProjectGuidList as string[] | undefined)

export const SynchronizeProcessAcceptanceList = action<ChangesWish>(call => {
  const wanted = wantedOf(call.content)
  return newsOf(call, processAcceptances, 'ProID').filter(({ ProID }) => wanted.has(ProID))
    .map(({ IsDeleted, ProcessAcceptanceModel, ...record }) =>
      ({ ...record, ProcessAcceptanceModel: { ...ProcessAcceptanceModel, IsDeleted } }))
})

/** The state of each place that has been applied for. */
export const SynchronizeProcessAcceptanceSiteList = action<ChangesWish>(call => {
  const wanted = wantedOf(call.content)
  return newsOf(call, processAcceptances, 'ProID').filter(({ ProID }) => wanted.has(ProID))
    .flatMap(({ ProcessAcceptanceSiteList, ProcessAcceptanceModel: model, IsDeleted }) =>
      ProcessAcceptanceSiteList.map(site => ({
        ...site, BuildingUnitID: site.BuildingUnitID ?? zeroId, FloorID: site.FloorID ?? zeroId,
        RoomID: site.RoomID ?? zeroId, ProcessAcceptanceItemID: model.ProcessAcceptanceItemID, Status: model.Status,
        UpdateTime: model.UpdateTime, IsDeleted,
      })))
})

export const GetProcessAcceptanceInfo = report('800706', call => {
  const { count, rate, overdue } = acceptanceFigures(call)
  return { TotalCount: count, OnTimeRate: rate, OverdueCount: overdue }
})
