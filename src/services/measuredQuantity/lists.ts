import { type PagingFields, pagedAction, wholeRequestAction } from '@/app/request/actions'
import { ProblemListService } from '@/services/checkProblems'
import type { MeasureItem, MeasureModel } from './records'

export type ListedMeasure = MeasureModel & { MeasureID: string }

const getPage = pagedAction<object, ListedMeasure>('MeasureGetPageList')

const getItems = wholeRequestAction<MeasureItem[] | null>('GetListMeasureItem')

/** Takes whole requests, with the filter in `PostContent`. */
export const MeasureListService = {
  BuildingGetBuildingDetailList: ProblemListService.BuildingGetBuildingDetailList,
  GetListMeasureItem: async (fields: { PostContent: object }): Promise<MeasureItem[]> => (await getItems(fields)) ?? [],
  MeasureGetPageList: ({ PostContent, ...page }: PagingFields & { PostContent: object }) => getPage(PostContent, page),
}
