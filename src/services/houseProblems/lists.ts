import { serverAction, pagedAction } from '@/app/request/actions'
import type { HouseProblemProportion, HouseFilter, HomeCheckProblemModel } from './records'

/** House problems for a user of a contractor. */
export const GetAuthHomeCheckProblemPageList = pagedAction<HouseFilter, HomeCheckProblemModel>(
  'GetAuthHomeCheckProblemPageList',
)
/** House problems for a user of the owner or of the supervisor. */
export const HomeCheckProblemGetPageList = pagedAction<HouseFilter, HomeCheckProblemModel>(
  'HomeCheckProblemGetPageList',
)

/** Returns the number of house problems in a project, and the share that is settled. */
export const HomeCheckProblemProportion = serverAction<{ ProID: string }, HouseProblemProportion>(
  'HomeCheckProblemProportion',
)
