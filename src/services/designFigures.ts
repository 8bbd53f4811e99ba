import type { RequestFields } from '@/app/request'
import { request } from '@/app/request/actions'
import { groupBy } from '@/utils'
import { total } from '@/utils/numbers'

/** Null for both times: of all time. */
export interface FigureFilter {
  StartTime: string | null
  EndTime: string | null
  /** The names of check items from the top down, joined with commas. */
  DesignInspectionCheckItemName?: string
  /** Null or left out: of the whole group. */
  RegionOrgID?: string | null
}

export interface FigureFields extends RequestFields {
  PostContent: FigureFilter
}

export interface Overview {
  /** In percent, as all rates here; there may be none of nothing. */
  RectificatOnTimeRate: number | null
  CheckProblemNumber: number
  InspectionNumber: number
}

export interface OnTime {
  RectificatOnTimeRate: number
}

export interface Completed {
  RectificatCompletedRate: number
}

/** What inspections of the group found, and what those of the regions did. */
export interface ProblemNumbers {
  CheckProblemGroupNumber: number
  CheckProblemRegionNumber: number
}

export interface InspectionNumbers {
  InspectionGroupNumber: number
  InspectionRegionNumber: number
}

export interface OfRegion {
  RegionOrgID: string
  RegionOrgName: string
}

export interface OfProject {
  ParentProjectName: string | null
}

export interface ProjectProblems extends OfRegion {
  EngineeringProblemNumber: number
  CheckProjectNumber: number
}

export interface CheckTypeNumber extends OfRegion {
  /** 1: inspections of the group. 2: of the region. */
  CheckType: number
  Num: number
}

export interface CategoryShare {
  ItemName: string
  ProblemCount: number
  Proportion: number
  /** Of all categories. */
  TotalCount: number
}

/** Where there is nothing, a server may send no list. */
function rowsOf<Row>(key: Parameters<typeof request>[0]) {
  const ask = request<Row[] | null, FigureFields>(key)
  return async (fields: FigureFields) => (await ask(fields)) ?? []
}

const getCheckTypes = rowsOf<CheckTypeNumber>('DesignInspectionRegionCheckType')

/** One list of regions and two of their figures, in the same order: the fewest problems first. */
export function byCheckType(rows: readonly CheckTypeNumber[]) {
  const regions = [...groupBy(rows, ({ RegionOrgID }) => RegionOrgID).values()]
    .map((ofRegion) => {
      const { RegionOrgID, RegionOrgName } = ofRegion[0]!
      const count = (type: number) => total(ofRegion.find(({ CheckType }) => Number(CheckType) === type)?.Num)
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
  GetItemNameProportionList: rowsOf<CategoryShare>('GetItemNameProportionList'),
  GetSecondItemNameProportionList: rowsOf<CategoryShare>('GetSecondItemNameProportionList'),
}

/** The group's design inspections, region by region. */
export const dsLookBoardService = {
  ...shares,
  GetGeneralDesc: request<Overview | null, FigureFields>('GetGeneralDesc'),
  GetProjectOnTimeRateList: rowsOf<OfRegion & OnTime>('GetProjectOnTimeRateList'),
  DesignInspectionRegionCompletedRate: rowsOf<OfRegion & Completed>('DesignInspectionRegionCompletedRate'),
  GetCheckProblemNumberList: rowsOf<OfRegion & ProblemNumbers & InspectionNumbers>('GetCheckProblemNumberList'),
  GetProjectProblemNumberList: rowsOf<ProjectProblems>('GetProjectProblemNumberList'),
  DesignInspectionRegionCheckType: async (fields: FigureFields) => byCheckType(await getCheckTypes(fields)),
}

/** Those of one region, project by project. */
export const dsLookBoardRegionService = {
  ...shares,
  GetOnTimeRateList: rowsOf<OfProject & OnTime>('GetOnTimeRateList'),
  DesignInspectionProjectCompletedRate: rowsOf<OfProject & Completed>('DesignInspectionProjectCompletedRate'),
  ProjectGetCheckProblemNumberList: rowsOf<OfProject & ProblemNumbers>('ProjectGetCheckProblemNumberList'),
  GetInspectionNumberList: rowsOf<OfProject & InspectionNumbers>('GetInspectionNumberList'),
}
