import { action, paged } from '@/app/request/actions'
import type { HouseFigures, HouseFilter, HomeCheckProblemModel } from './records'

/** House problems for a user of a contractor. */
export const GetAuthHomeCheckProblemPageList = paged<HouseFilter, HomeCheckProblemModel>(
  'GetAuthHomeCheckProblemPageList',
)
/** House problems for a user of the owner or of the supervisor. */
export const HomeCheckProblemGetPageList = paged<HouseFilter, HomeCheckProblemModel>('HomeCheckProblemGetPageList')

/** Counts the house problems of a project, and how many are settled. */
export const HomeCheckProblemProportion = action<{ ProID: string }, HouseFigures>('HomeCheckProblemProportion')
