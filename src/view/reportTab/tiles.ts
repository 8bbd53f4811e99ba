import type { UserRecord } from '@/app/permissions'
import { worksForOwner } from '@/config/organisations'
import {
  CheckProblemGetCheckProblemReportStatistics,
  GetMaterialAcceptanceReportStatistics,
  lastWeekPeriod,
  MeasureGetMeasureCount,
  MechanicalEquipmentGetCount,
  type PeriodReportRequest,
  PilingApplyGetPilingSumAcount,
  ProcessAcceptanceGetProcessAcceptanceInfo,
  type ReportRequest,
  ScheduleGetScheduleCount,
  StatisticsGetFoundationPitCount,
} from '@/services/reports'

export interface ReportTileFigure {
  caption: string
  value: number
  unit: string
  isWarning?: boolean
  /** Shows the "%" as large as the figure. */
  isRate?: boolean
}

export interface ReportTileType {
  title: string
  /** The authority code that the user needs for this report. */
  code: string
  icon: string
  color: 'icon-blue' | 'icon-yellow'
  /** Two routes: `area` opens the report about a region, `group` the report about the whole group. */
  area: string
  group: string
  failure: string
  /** Requests these figures after those of the tiles without `isLast`. */
  isLast?: true
  load: (request: ReportRequest) => Promise<ReportTileFigure[]>
}

const rate = (caption: string, value: number): ReportTileFigure => ({ caption, value, unit: '%', isRate: true })
const warning = (caption: string, value: number): ReportTileFigure => ({ caption, value, unit: '个', isWarning: true })

/** Creates a function that loads the figures of last week. */
const weekly =
  <Answer>(ask: (request: PeriodReportRequest) => Promise<Answer>, lines: (answer: Answer) => ReportTileFigure[]) =>
  async (request: ReportRequest) =>
    lines(await ask({ ...lastWeekPeriod(), ...request }))

export const reportTiles: readonly ReportTileType[] = [
  {
    title: '检查问题',
    code: '800705',
    icon: 'icon-richangjiancha',
    color: 'icon-blue',
    area: 'reportCheckProblemArea',
    group: 'reportCheckProblemGroup',
    failure: '获取检查问题数据失败',
    load: weekly(CheckProblemGetCheckProblemReportStatistics, ({ CheckProblemCount, OnTimeRate }) => [
      { caption: '上周检查问题', value: CheckProblemCount, unit: '条' },
      rate('按时整改率', OnTimeRate),
    ]),
  },
  {
    title: '工序验收',
    code: '800706',
    icon: 'icon-gongxuyanshou',
    color: 'icon-yellow',
    area: 'reportAcceptanceArea',
    group: 'reportAcceptanceGroup',
    failure: '获取工序验收数据失败',
    load: weekly(ProcessAcceptanceGetProcessAcceptanceInfo, ({ TotalCount, OnTimeRate }) => [
      { caption: '上周验收记录', value: TotalCount, unit: '条' },
      rate('及时验收率', OnTimeRate),
    ]),
  },
  {
    title: '材料验收',
    code: '800707',
    icon: 'icon-cailiaoyanshou',
    color: 'icon-yellow',
    area: 'reportMaterialArea',
    group: 'reportMaterialGroup',
    failure: '获取材料验收数据失败',
    isLast: true,
    load: weekly(GetMaterialAcceptanceReportStatistics, ({ MaterialAcceptanceCount, OnTimeRate }) => [
      { caption: '上周验收批次', value: MaterialAcceptanceCount, unit: '批' },
      rate('及时验收率', OnTimeRate),
    ]),
  },
  {
    title: '桩基验收',
    code: '800710',
    icon: 'icon-zhuangjijilu',
    color: 'icon-yellow',
    area: 'reportPilingApplyArea',
    group: 'reportPilingApplyGroup',
    failure: '获取桩基验收数失败',
    isLast: true,
    load: weekly(PilingApplyGetPilingSumAcount, ({ Sum, AcountPercent }) => [
      { caption: '上周验收记录', value: Sum, unit: '条' },
      { caption: '及时申报率', value: AcountPercent, unit: '%' },
    ]),
  },
  {
    title: '实测实量',
    code: '800702',
    icon: 'icon-shiceshiliang',
    color: 'icon-yellow',
    area: 'reportMeasuredArea',
    group: 'reportMeasuredGroup',
    failure: '获取实测实量数据失败',
    load: weekly(MeasureGetMeasureCount, ({ ActualRecordCount, PassRate }) => [
      { caption: '上周实测记录', value: ActualRecordCount, unit: '条' },
      rate('实测合格率', PassRate),
    ]),
  },
  {
    title: '进度管理',
    code: '800709',
    icon: 'icon-jindujihua',
    color: 'icon-blue',
    area: 'reportProgressManagementArea',
    group: 'reportProgressManagementGroup',
    failure: '获取进度管理失败',
    async load(request) {
      const { Count, CCount } = await ScheduleGetScheduleCount(request)
      return [{ caption: '上月按时完成率', value: Count, unit: '%' }, warning('预警楼栋数', CCount)]
    },
  },
  {
    title: '支护工程监测',
    code: '800708',
    icon: 'icon-zhihu',
    color: 'icon-blue',
    area: 'reportSupportEngineeringArea',
    group: 'reportSupportEngineeringGroup',
    failure: '获取支护工程监测失败',
    async load(request) {
      const { CCount, BCount } = await StatisticsGetFoundationPitCount(request)
      return [{ caption: '正常支护工程数', value: CCount, unit: '个' }, warning('预警工程数', BCount)]
    },
  },
  {
    title: '大型机械设备',
    code: '800701',
    icon: 'icon-jixie2',
    color: 'icon-yellow',
    area: 'CEIReportByArea',
    group: 'CEIReportByGroup',
    failure: '获取机械设备数据失败',
    async load(request) {
      const { Count, ERCount } = await MechanicalEquipmentGetCount(request)
      return [{ caption: '机械设备数', value: Count, unit: '个' }, warning('预警设备数', ERCount)]
    },
  },
]

/** The reports that the user has a right to. Users who don't work for the owner have none. */
export function reportTilesForUser(user: UserRecord): ReportTileType[] {
  const codes = new Set(user.AuthList.map(({ AuthorityCode }) => String(AuthorityCode)))
  return worksForOwner(user) ? reportTiles.filter(({ code }) => codes.has(code)) : []
}
