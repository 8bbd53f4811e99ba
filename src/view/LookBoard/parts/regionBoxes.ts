import {
  dsLookBoardService as service,
  type DesignInspectionNumbers,
  type RegionFields,
  type DesignProblemNumbers,
  type ProjectProblems,
} from '@/services/designFigures'
import { SERIES_COLORS } from '@/style/colors'
import { createSortedBarChart, type RowsWithBarChart, BAR_GREEN, type StackedBarPart } from './bars'
import { type BoardFiguresOfPeriod, useBoardFiguresOfPeriod } from './figures'

const byInspection = ['集团巡检', '区域巡检']

const regionBars = <Row extends RegionFields>(
  rows: readonly Row[],
  parts: readonly StackedBarPart<Row>[],
  unit?: string,
) => createSortedBarChart(rows, ({ RegionOrgName }) => RegionOrgName, parts, { unit })

const problemParts: StackedBarPart<DesignProblemNumbers>[] = [
  { name: '集团', color: SERIES_COLORS.SKY, value: ({ CheckProblemGroupNumber }) => CheckProblemGroupNumber },
  { name: '区域', color: BAR_GREEN, value: ({ CheckProblemRegionNumber }) => CheckProblemRegionNumber },
]
const inspectionParts: StackedBarPart<DesignInspectionNumbers>[] = [
  { name: '集团', color: SERIES_COLORS.SKY, value: ({ InspectionGroupNumber }) => InspectionGroupNumber },
  { name: '区域', color: BAR_GREEN, value: ({ InspectionRegionNumber }) => InspectionRegionNumber },
]
const engineeringParts: StackedBarPart<ProjectProblems>[] = [
  { name: '问题数', color: SERIES_COLORS.SKY, value: ({ EngineeringProblemNumber }) => EngineeringProblemNumber },
  { name: '检查项目数', color: BAR_GREEN, value: ({ CheckProjectNumber }) => CheckProjectNumber },
]

async function designBars(fields: Parameters<typeof service.DesignInspectionRegionCheckType>[0]) {
  const { areaList, countList, countList2 } = await service.DesignInspectionRegionCheckType(fields)
  const rows = areaList.map((area, place) => ({ ...area, group: countList[place]!, region: countList2[place]! }))
  return regionBars(rows, [
    { name: '集团巡检设计问题数', color: SERIES_COLORS.SKY, value: ({ group }) => group },
    { name: '区域巡检设计问题数', color: BAR_GREEN, value: ({ region }) => region },
  ])
}

interface RegionBox {
  id: string
  title: string
  figures: BoardFiguresOfPeriod<RowsWithBarChart<RegionFields>>
  legend?: readonly string[]
}

/** The charts that compare the regions. Each one has its own period. */
export const useRegionCharts = (): RegionBox[] => [
  {
    id: 'myChart',
    title: '问题按时整改率',
    figures: useBoardFiguresOfPeriod(async (fields) =>
      regionBars(
        await service.GetProjectOnTimeRateList(fields),
        [{ name: '按时整改率', color: SERIES_COLORS.SKY, value: ({ RectificatOnTimeRate }) => RectificatOnTimeRate }],
        '%',
      ),
    ),
  },
  {
    id: 'myChart1',
    title: '整改完成率',
    figures: useBoardFiguresOfPeriod(async (fields) =>
      regionBars(
        await service.DesignInspectionRegionCompletedRate(fields),
        [
          {
            name: '整改完成率',
            color: SERIES_COLORS.SKY,
            value: ({ RectificatCompletedRate }) => RectificatCompletedRate,
          },
        ],
        '%',
      ),
    ),
  },
  {
    id: 'questionsNumChart',
    title: '检查问题数',
    legend: byInspection,
    figures: useBoardFiguresOfPeriod(async (fields) =>
      regionBars(await service.GetCheckProblemNumberList(fields), problemParts),
    ),
  },
  {
    id: 'checkingNumChart',
    title: '巡检次数',
    legend: byInspection,
    figures: useBoardFiguresOfPeriod(async (fields) =>
      regionBars(await service.GetCheckProblemNumberList(fields), inspectionParts),
    ),
  },
  {
    id: 'engineeringProblems',
    title: '工程问题',
    legend: ['工程问题', '检查项目数'],
    figures: useBoardFiguresOfPeriod(async (fields) =>
      regionBars(await service.GetProjectProblemNumberList(fields), engineeringParts),
    ),
  },
  {
    id: 'designProblems',
    title: '设计问题',
    legend: ['集团巡检设计问题数', '区域巡检设计问题数'],
    figures: useBoardFiguresOfPeriod(designBars, { DesignInspectionCheckItemName: '设计问题' }),
  },
]
