import { type PagingFields, listAction, pagedAction, wholeRequestAction } from '@/app/request/actions'
import { ProblemListService } from '@/services/checkProblems'
import { isRealId } from '@/utils/noId'
import type { MeasureItem, MeasureModel } from './records'

export type ListedMeasure = MeasureModel & { MeasureID: string }

const getList = listAction<Partial<MeasureModel>, ListedMeasure>('MeasureList')

/** Servers write `NO_ID`, null or nothing where a building has no units, or a record no room. */
const idOrNull = (value: unknown) => (isRealId(value) ? value : null)

/** Loads the records that match the filter, without deleted ones. Compares them itself: a server may filter less. */
export const listMeasures = async (filter: Partial<MeasureModel>): Promise<ListedMeasure[]> =>
  (await getList(filter)).filter(
    (model) =>
      !model.IsDeleted &&
      Object.entries(filter).every(
        ([field, value]) => !(field in model) || idOrNull(model[field as 'ProID']) === idOrNull(value),
      ),
  )

const getPage = pagedAction<object, ListedMeasure>('MeasureGetPageList')

const getItems = wholeRequestAction<MeasureItem[] | null>('GetListMeasureItem')

/** Takes whole requests, with the filter in `PostContent`. */
export const MeasureListService = {
  BuildingGetBuildingDetailList: ProblemListService.BuildingGetBuildingDetailList,
  GetListMeasureItem: async (fields: { PostContent: object }): Promise<MeasureItem[]> => (await getItems(fields)) ?? [],
  /** Leaves out deleted records: some servers return them, too. */
  async MeasureGetPageList({ PostContent, ...page }: PagingFields & { PostContent: object }) {
    const found = await getPage(PostContent, page)
    return { ...found, Items: found.Items.filter(({ IsDeleted }) => !IsDeleted) }
  },
}
