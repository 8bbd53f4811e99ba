import { post } from '@/app/request'
import type { EndpointKey } from '@/config/requestUrl'
import { NativeUtil } from '@/native'
import { formatDate, Utils } from '@/utils'

/** An organisation of the owner: the group, a region or a project's office. */
export interface Organisation {
  id: string
  name: string
  parentid: string | null
}

interface OrganisationRow extends Organisation {
  isdeleted?: boolean | number
  createtime: string
  iscompany?: boolean | number
}

export interface ReportRequest {
  /** Null: the whole group. */
  RegionOrgID: string | null
}

export interface PeriodRequest extends ReportRequest {
  StartTime: string
  EndTime: string
}

/** A request whose answer is what the server puts into `PostContent`. */
export const asked = <Request, Answer>(key: EndpointKey) =>
  async (PostContent: Request) => (await post<Answer>(key, { PostContent })).PostContent

export const CheckProblemGetCheckProblemReportStatistics =
  asked<PeriodRequest, { CheckProblemCount: number; OnTimeRate: number }>('CheckProblemGetCheckProblemReportStatistics')
export const ProcessAcceptanceGetProcessAcceptanceInfo =
  asked<PeriodRequest, { TotalCount: number; OnTimeRate: number }>('ProcessAcceptanceGetProcessAcceptanceInfo')
export const MeasureGetMeasureCount =
  asked<PeriodRequest, { ActualRecordCount: number; PassRate: number }>('MeasureGetMeasureCount')
export const GetMaterialAcceptanceReportStatistics =
  asked<PeriodRequest, { MaterialAcceptanceCount: number; OnTimeRate: number }>('GetMaterialAcceptanceReportStatistics')
export const PilingApplyGetPilingSumAcount =
  asked<PeriodRequest, { Sum: number; AcountPercent: number }>('PilingApplyGetPilingSumAcount')
/** `CCount`: normal. `BCount`: with a warning. */
export const StatisticsGetFoundationPitCount =
  asked<ReportRequest, { CCount: number; BCount: number }>('StatisticsGetFoundationPitCount')
export const MechanicalEquipmentGetCount =
  asked<ReportRequest, { Count: number; ERCount: number }>('MechanicalEquipmentGetCount')

const getScheduleCount = asked<
  ReportRequest & { IsSumCount: true }, { ACount: number; BCount: number; CCount: number }
>('ScheduleGetScheduleCount')

/** `Count`: the nodes that were completed on time, in percent. `CCount`: the buildings with a warning. */
export async function ScheduleGetScheduleCount(request: ReportRequest) {
  const { ACount, BCount, CCount } = await getScheduleCount({ ...request, IsSumCount: true })
  return { Count: ACount ? Math.round((BCount / ACount) * 100) : 0, CCount }
}

export function lastWeek() {
  const { startDate, endDate } = NativeUtil.getLastWeek()
  const text = (date: Date) => formatDate(date, 'yyyy/MM/dd hh:mm:ss')
  return { StartTime: text(startDate), EndTime: text(endDate) }
}

export const TOP = '00000000-0000-0000-0000-000000000000'

/** The owner's organisations as trees, the newest first. */
export async function GetAllOrgTree() {
  const { PostContent } = await post<OrganisationRow[]>('GetAllOrgTree')
  const rows = PostContent.filter(({ isdeleted }) => !isdeleted)
    .sort((one, other) => one.createtime.localeCompare(other.createtime))
  return Utils.transformTreeData(rows, 'name', 'asc')
}

/** The group and the regions that are in use. */
export async function getGroup(): Promise<{ group: Organisation; regions: Organisation[] }> {
  const root = (await GetAllOrgTree()).find(({ obj }) => obj.parentid === TOP)
  if (!root) throw new Error('The organisations have no group')
  const regions = root.children.map(({ obj }) => obj).filter(({ iscompany, name }) => iscompany && !name.includes('禁用'))
  return { group: root.obj, regions }
}
