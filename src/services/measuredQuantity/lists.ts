import { type Page, paged, request } from '@/app/request/actions'
import { ProblemListService } from '@/services/checkProblems'
import type { MeasureItem, MeasureModel } from './records'

/** A row of the list of records. */
export type ListedMeasure = MeasureModel & { MeasureID: string }

const getPage = paged<object, ListedMeasure>('MeasureGetPageList')

const getItems = request<MeasureItem[] | null>('GetListMeasureItem')

/** Callers bring the whole request. */
export const MeasureListService = {
  BuildingGetBuildingDetailList: ProblemListService.BuildingGetBuildingDetailList,
  GetListMeasureItem: async (fields: { PostContent: object }): Promise<MeasureItem[]> => (await getItems(fields)) ?? [],
  MeasureGetPageList: ({ PostContent, ...page }: Page & { PostContent: object }) => getPage(PostContent, page),
}
