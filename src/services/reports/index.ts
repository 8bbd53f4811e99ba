/*
 * Provides the key figures of the report overview and the organisations to choose from. Most
 * figures are plain server actions whose percentages arrive ready-made; only the schedule rate is
 * computed here. The figures for a period take the fields that `lastWeekPeriod` returns, along
 * with the id of a region. `getGroupAndRegions` builds on the trees of `GetAllOrgTree` to find the
 * group and its regions.
 */
import { serverAction } from '@/app/request/actions'
import { NativeUtil } from '@/native'
import { formatDate, recordTimeInMs, Utils } from '@/utils'
import { NO_ID } from '@/utils/noId'
import { roundedPercent } from './statistics'

/** An organisation of the owner: the group, a region or a project's office. */
export interface Organisation {
  id: string
  name: string
  parentid: string | null
}

/**
 * Fields that serve only to filter and sort. `getGroupAndRegions` returns its rows as
 * `Organisation`, which hides them from callers.
 */
interface OrganisationRow extends Organisation {
  isdeleted?: boolean | number
  createtime?: string | null
  iscompany?: boolean | number
}

export interface ReportRequest {
  /** Null: the whole group. */
  RegionOrgID: string | null
}

export interface PeriodReportRequest extends ReportRequest {
  StartTime: string
  EndTime: string
}

export const CheckProblemGetCheckProblemReportStatistics = serverAction<
  PeriodReportRequest,
  { CheckProblemCount: number; OnTimeRate: number }
>('CheckProblemGetCheckProblemReportStatistics')
export const ProcessAcceptanceGetProcessAcceptanceInfo = serverAction<
  PeriodReportRequest,
  { TotalCount: number; OnTimeRate: number }
>('ProcessAcceptanceGetProcessAcceptanceInfo')
export const MeasureGetMeasureCount = serverAction<
  PeriodReportRequest,
  { ActualRecordCount: number; PassRate: number }
>('MeasureGetMeasureCount')
export const GetMaterialAcceptanceReportStatistics = serverAction<
  PeriodReportRequest,
  { MaterialAcceptanceCount: number; OnTimeRate: number }
>('GetMaterialAcceptanceReportStatistics')
export const PilingApplyGetPilingSumAcount = serverAction<PeriodReportRequest, { Sum: number; AcountPercent: number }>(
  'PilingApplyGetPilingSumAcount',
)
/** Counts foundation pits. `CCount`: normal. `BCount`: with a warning. */
export const StatisticsGetFoundationPitCount = serverAction<ReportRequest, { CCount: number; BCount: number }>(
  'StatisticsGetFoundationPitCount',
)
export const MechanicalEquipmentGetCount = serverAction<ReportRequest, { Count: number; ERCount: number }>(
  'MechanicalEquipmentGetCount',
)

/**
 * Private, because it returns plain counts. `ScheduleGetScheduleCount` sets `IsSumCount` and turns
 * them into a rate.
 */
const getScheduleCount = serverAction<
  ReportRequest & { IsSumCount: true },
  { ACount: number; BCount: number; CCount: number }
>('ScheduleGetScheduleCount')

/**
 * `Count`: percentage of the completed and overdue nodes that were completed on time. `CCount`: number of buildings
 * behind their plan.
 */
export async function ScheduleGetScheduleCount(request: ReportRequest) {
  const { ACount, BCount, CCount } = await getScheduleCount({ ...request, IsSumCount: true })
  // `BCount` is the part and `ACount` the whole: 2 of 3 nodes on time give 67, and no nodes give
  // 0.
  return { Count: roundedPercent(BCount, ACount), CCount }
}

/**
 * Returns the period under the names that `PeriodReportRequest` uses, so that it can be spread
 * into a request.
 */
export function lastWeekPeriod() {
  const { startDate, endDate } = NativeUtil.getLastWeek()
  const text = (date: Date) => formatDate(date, 'yyyy/MM/dd hh:mm:ss')
  return { StartTime: text(startDate), EndTime: text(endDate) }
}

export const NO_PARENT_ID = NO_ID

const getOrganisations = serverAction<void, OrganisationRow[]>('GetAllOrgTree')

/** The owner's organisations as trees, the newest first. */
export async function GetAllOrgTree() {
  // Sorts the oldest first, because "asc" in the next step reverses the rows. Changing only one of
  // the two would put the oldest organisations first. The filter creates a new array, so the sort
  // leaves the response as it was.
  const rows = (await getOrganisations())
    .filter(({ isdeleted }) => !isdeleted)
    .sort((one, other) => recordTimeInMs(one.createtime) - recordTimeInMs(other.createtime))
  return Utils.transformTreeData(rows, 'name', 'asc')
}

/** Requests the group's organisation and its regions, without disabled ones. */
export async function getGroupAndRegions(): Promise<{ group: Organisation; regions: Organisation[] }> {
  // Goes by the parent id and not by position, as the order of the trees depends on when they were
  // created. A `parentid` of null doesn't count as the group.
  const root = (await GetAllOrgTree()).find(({ obj }) => obj.parentid === NO_PARENT_ID)
  if (!root) throw new Error('The organisations have no group')
  // Takes only direct children, so the offices of projects below a region don't appear. A disabled
  // region is known only by the word 禁用 ("disabled") in its name. The order stays the newest
  // first.
  const regions = root.children
    .map(({ obj }) => obj)
    .filter(({ iscompany, name }) => iscompany && !name.includes('禁用'))
  return { group: root.obj, regions }
}
