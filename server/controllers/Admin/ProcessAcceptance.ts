import { action, createPagedResult, parseTime, throwRefusal, type SignedCall } from '../../action'
import { requireProject, projectsOfOrganisation } from '../../company/access'
import { type ChangesRequest, changedRowsForUser } from '../../company/changes'
import { filterRows, isInIdList, omitFields } from '../../company/lists'
import { NO_ID } from '../../company/records'
import {
  acceptanceCountsByBuilding,
  countAcceptancePunctuality,
  acceptanceCountsByPlace,
  timelyAcceptanceRates,
} from '../../figures/acceptances'
import { reportAction } from '../../figures/report'
import {
  voidAcceptance,
  applyForAcceptance,
  reapplyForAcceptance,
  decideAcceptance,
  changeAcceptancePeople,
} from '../../work/acceptanceSteps'
import {
  type AcceptanceRequest,
  createAcceptanceLatenessCheck,
  compareLatestUpdateFirst,
  type ProcessAcceptance,
  processAcceptances,
  listAcceptanceStatusByPlace,
} from '../../work/processAcceptances'

export const right = '800104'

export const Create = action<AcceptanceRequest>((call) => applyForAcceptance(call, call.content))
export const Update = action<AcceptanceRequest>((call) => reapplyForAcceptance(call, call.content))
export const ProcessAccepting = action<AcceptanceRequest>((call) => decideAcceptance(call, call.content))
export const Abolished = action<string>((call) => voidAcceptance(call, call.content))
export const UpdateAcceptanceAccount = action<Parameters<typeof changeAcceptancePeople>[1]>((call) =>
  changeAcceptancePeople(call, call.content),
)

export const BatchCreate = action<AcceptanceRequest[]>((call) =>
  call.content.map((wish, place) => applyForAcceptance(call, wish, place)),
)
export const BatchUpdate = action<AcceptanceRequest[]>((call) =>
  call.content.map((wish, place) => reapplyForAcceptance(call, wish, place)),
)
export const Accepting = action<AcceptanceRequest[]>((call) =>
  call.content.map((wish, place) => decideAcceptance(call, wish, place)),
)

const visibleAcceptances = ({ store, asker }: SignedCall) => {
  const mine = new Set(projectsOfOrganisation(store, asker.organisation).map(({ ProID }) => ProID))
  return store
    .table(processAcceptances)
    .all()
    .filter(({ ProID }) => mine.has(ProID))
}

export const GetSingleProcessAcceptance = action<string>(
  (call) =>
    visibleAcceptances(call).find(({ ProcessAcceptanceID }) => ProcessAcceptanceID === call.content) ??
    throwRefusal('该验收不存在'),
)

interface Filter extends Record<string, unknown> {
  SiteQueryList?: Record<string, string | null>[] | null
  IsOverdue?: 0 | 1 | null
  StarCreateTime?: string | null
  EndCreateTime?: string | null
  /** 1: only acceptances that are copied to the user. */
  Type?: number | null
}

const isAt = ({ ProcessAcceptanceSiteList }: ProcessAcceptance, places: NonNullable<Filter['SiteQueryList']>) =>
  ProcessAcceptanceSiteList.some((site) =>
    places.some((place) =>
      Object.entries(place).every(
        ([field, wanted]) => !wanted || (site[field as keyof typeof site] ?? NO_ID) === wanted,
      ),
    ),
  )

/** The acceptances that the user may see and that match his filter, sorted by its `OrderBy`. */
function matchingAcceptances(call: SignedCall<Filter | null>) {
  const { SiteQueryList, IsOverdue, StarCreateTime, EndCreateTime, Type, Status, ...equal } = call.content ?? {}
  const [from, to] = [parseTime(StarCreateTime) ?? -Infinity, parseTime(EndCreateTime) ?? Infinity]
  const isLate = createAcceptanceLatenessCheck(call.store)
  const me = call.asker.account.ID
  const models = visibleAcceptances(call)
    .filter((acceptance) => {
      const { ProcessAcceptanceModel: model } = acceptance
      const created = parseTime(model.CreateTime) ?? 0
      return (
        created >= from &&
        created <= to &&
        (!SiteQueryList?.length || isAt(acceptance, SiteQueryList)) &&
        (Type !== 1 || isInIdList(model.CcAccountStr, me)) &&
        ([null, undefined].includes(IsOverdue as null) || isLate(model) === (IsOverdue === 1))
      )
    })
    .map(({ ProcessAcceptanceModel }) => ProcessAcceptanceModel)
  return filterRows(models, {
    ...omitFields(equal, 'dataSelect'),
    ...(Status !== undefined && Status !== null && { Status: Number(Status) }),
  })
}

export const GetProcessAcceptanceList = action<Filter | null>(matchingAcceptances)
export const GetProcessAcceptancePageList = action<Filter | null>((call) =>
  createPagedResult(matchingAcceptances(call), call.page),
)

/** With 1 as content: acceptances on which the user has acted. With 2: acceptances that are copied to him. */
export const GetProcessAcceptancePage = action<1 | 2>((call) => {
  const me = call.asker.account.ID
  const isWanted = ({ ProcessAcceptanceModel: model, ProcessAcceptanceSiteLog: log }: ProcessAcceptance) =>
    Number(call.content) === 2 ? isInIdList(model.CcAccountStr, me) : log.some(({ CreaterID }) => CreaterID === me)
  const models = visibleAcceptances(call)
    .filter(isWanted)
    .map(({ ProcessAcceptanceModel }) => ProcessAcceptanceModel)
  return createPagedResult(filterRows(models, { OrderBy: 'UpdateTime desc' }), call.page)
})

const projectIdsOf = (content: ChangesRequest) => new Set(content?.ProjectGuidList as string[] | undefined)

export const SynchronizeProcessAcceptanceList = action<ChangesRequest>((call) => {
  const projectIds = projectIdsOf(call.content)
  return changedRowsForUser(call, processAcceptances, 'ProID')
    .filter(({ ProID }) => projectIds.has(ProID))
    .map(({ IsDeleted, ProcessAcceptanceModel, ...record }) => ({
      ...record,
      ProcessAcceptanceModel: { ...ProcessAcceptanceModel, IsDeleted },
    }))
})

/**
 * The acceptance states of places that have changed since the last download, newest first. A request can ask for a
 * single building or process item.
 */
export const SynchronizeProcessAcceptanceSiteList = action<ChangesRequest>((call) => {
  const projectIds = projectIdsOf(call.content)
  const { ProcessAcceptanceItemID: item, BuildingID } = call.content ?? {}
  return changedRowsForUser(call, processAcceptances, 'ProID')
    .filter(
      ({ ProID, ProcessAcceptanceModel: model }) =>
        projectIds.has(ProID) && (!item || model.ProcessAcceptanceItemID === item),
    )
    .flatMap((acceptance) =>
      listAcceptanceStatusByPlace(acceptance).map((state) => ({ ...state, IsDeleted: acceptance.IsDeleted })),
    )
    .filter((state) => !BuildingID || state.BuildingID === BuildingID)
    .sort(compareLatestUpdateFirst)
})

export const GetProcessAcceptanceTimelyPassRate = action<{ ContractRangeID: string; ProID: string }>((call) => {
  const { ProID } = requireProject(call, call.content.ProID)
  return timelyAcceptanceRates(call.store, { ...call.content, ProID })
})

const REPORT_RIGHT = '800706'

export const GetProcessAcceptanceInfo = reportAction(REPORT_RIGHT, (call) => {
  const { count, rate, overdue } = countAcceptancePunctuality(call)
  return { TotalCount: count, OnTimeRate: rate, OverdueCount: overdue }
})
export const GetRegionProcessAcceptanceStatistics = reportAction(REPORT_RIGHT, acceptanceCountsByPlace)
export const GetProProcessAcceptanceBuildingStatistics = reportAction(REPORT_RIGHT, acceptanceCountsByBuilding)
