import type { PagedResult } from '@/app/request'
import { request } from '@/app/request/actions'
import { ProblemListService } from '@/services/checkProblems'
import type { MeasureItem, MeasureModel } from './records'

/** A row of the list of records. */
export type ListedMeasure = MeasureModel & { MeasureID: string }

/** Callers bring the whole request. */
export const MeasureListService = {
  BuildingGetBuildingDetailList: ProblemListService.BuildingGetBuildingDetailList,
  GetListMeasureItem: request<MeasureItem[]>('GetListMeasureItem'),
  MeasureGetPageList: request<PagedResult<ListedMeasure>>('MeasureGetPageList'),
}
