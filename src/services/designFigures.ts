import type { RequestFields } from '@/app/request'
import { wholeRequestAction } from '@/app/request/actions'
import { groupBy } from '@/utils'
import { sumCounts } from '@/utils/numbers'

/** If both times are null, the figures cover all time. */
export interface DesignFigureFilter {
  StartTime: string | null
  EndTime: string | null
  /** The path to a check item: names from the top down, joined with commas. */
  DesignInspectionCheckItemName?: string
  /** Null or absent: the figures cover the whole group. */
  RegionOrgID?: string | null
}

export interface DesignFigureRequest extends RequestFields {
  PostContent: DesignFigureFilter
}

export interface DesignOverview {
  /** In percent. Some servers send null if there was nothing to rectify. */
  RectificatOnTimeRate: number | null
  CheckProblemNumber: number
  InspectionNumber: number
}

export interface OnTimeRateFields {
  RectificatOnTimeRate: number
}

export interface CompletionRateFields {
  RectificatCompletedRate: number
}

/** Numbers of problems found by inspections of the group and by those of the regions. */
export interface DesignProblemNumbers {
  CheckProblemGroupNumber: number
  CheckProblemRegionNumber: number
}

export interface DesignInspectionNumbers {
  InspectionGroupNumber: number
  InspectionRegionNumber: number
}

export interface RegionFields {
  RegionOrgID: string
  RegionOrgName: string
}

export interface ParentProjectFields {
  ParentProjectName: string | null
}

export interface ProjectProblems extends RegionFields {
  EngineeringProblemNumber: number
  CheckProjectNumber: number
}

export interface CheckTypeNumber extends RegionFields {
  /** 1: inspections by the group. 2: inspections by the region. */
  CheckType: number
  Num: number
}

export interface DesignCategoryShare {
  ItemName: string
  ProblemCount: number
  Proportion: number
  /** Number of problems in all categories together. */
  TotalCount: number
}

/** Creates the function that loads a list of figures. A server may send null instead of an empty list. */
function rowsOf<Row>(key: Parameters<typeof wholeRequestAction>[0]) {
  const ask = wholeRequestAction<Row[] | null, DesignFigureRequest>(key)
  return async (fields: DesignFigureRequest) => (await ask(fields)) ?? []
}

const getCheckTypes = rowsOf<CheckTypeNumber>('DesignInspectionRegionCheckType')

/**
 * Sorts the regions by their number of problems, fewest first. For each region, `countList` holds the problems found by
 * the group, and `countList2` those found by the region.
 */
export function designProblemNumbersByRegion(rows: readonly CheckTypeNumber[]) {
  const regions = [...groupBy(rows, ({ RegionOrgID }) => RegionOrgID).values()]
    .map((ofRegion) => {
      const { RegionOrgID, RegionOrgName } = ofRegion[0]!
      const count = (type: number) => sumCounts(ofRegion.find(({ CheckType }) => CheckType === type)?.Num)
      return { area: { RegionOrgID, RegionOrgName }, group: count(1), region: count(2) }
    })
    .sort((one, other) => one.group + one.region - other.group - other.region)
  return {
    areaList: regions.map(({ area }) => area),
    countList: regions.map(({ group }) => group),
    countList2: regions.map(({ region }) => region),
  }
}

const shares = {
  GetItemNameProportionList: rowsOf<DesignCategoryShare>('GetItemNameProportionList'),
  GetSecondItemNameProportionList: rowsOf<DesignCategoryShare>('GetSecondItemNameProportionList'),
}

/** Loads the figures of all design inspections, mostly by region. */
export const dsLookBoardService = {
  ...shares,
  GetGeneralDesc: wholeRequestAction<DesignOverview | null, DesignFigureRequest>('GetGeneralDesc'),
  GetProjectOnTimeRateList: rowsOf<RegionFields & OnTimeRateFields>('GetProjectOnTimeRateList'),
  DesignInspectionRegionCompletedRate: rowsOf<RegionFields & CompletionRateFields>(
    'DesignInspectionRegionCompletedRate',
  ),
  GetCheckProblemNumberList: rowsOf<RegionFields & DesignProblemNumbers & DesignInspectionNumbers>(
    'GetCheckProblemNumberList',
  ),
  GetProjectProblemNumberList: rowsOf<ProjectProblems>('GetProjectProblemNumberList'),
  DesignInspectionRegionCheckType: async (fields: DesignFigureRequest) =>
    designProblemNumbersByRegion(await getCheckTypes(fields)),
}

/** Loads the figures of the design inspections in one region, mostly by project. */
export const dsLookBoardRegionService = {
  ...shares,
  GetOnTimeRateList: rowsOf<ParentProjectFields & OnTimeRateFields>('GetOnTimeRateList'),
  DesignInspectionProjectCompletedRate: rowsOf<ParentProjectFields & CompletionRateFields>(
    'DesignInspectionProjectCompletedRate',
  ),
  ProjectGetCheckProblemNumberList: rowsOf<ParentProjectFields & DesignProblemNumbers>(
    'ProjectGetCheckProblemNumberList',
  ),
  GetInspectionNumberList: rowsOf<ParentProjectFields & DesignInspectionNumbers>('GetInspectionNumberList'),
}
