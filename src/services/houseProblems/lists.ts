import { action, paged } from '@/app/request/actions'
import type { HouseFigures, HouseFilter, HomeCheckProblemModel } from './records'

/** Of the contractor's side. */
export const GetAuthHomeCheckProblemPageList = paged<HouseFilter, HomeCheckProblemModel>(
  'GetAuthHomeCheckProblemPageList',
)
/** Of the owner's and the supervisor's side. */
export const HomeCheckProblemGetPageList = paged<HouseFilter, HomeCheckProblemModel>('HomeCheckProblemGetPageList')

/** Of a whole project. */
export const HomeCheckProblemProportion = action<{ ProID: string }, HouseFigures>('HomeCheckProblemProportion')
