import {
  type PitReview,
  type PitWish,
  REVIEW,
  type SchemePitWish,
} from '../../../../src/services/foundationPits/records'
import { action, paged } from '../../../action'
import { newestObservations } from '../../../figures/foundationPits'
import { findPits, findSchemePits, readPit, review } from '../../../work/foundationPits'

export const GetAppPageList = action<PitWish>((call) => paged(findPits(call, call.content), call.page))
export const GetPageList = action<SchemePitWish>((call) => paged(findSchemePits(call, call.content), call.page))
export const GetLastList = action<{ ProjectRegionOrgID?: string | null } | null>((call) =>
  newestObservations({ ...call, content: { RegionOrgID: call.content?.ProjectRegionOrgID } }),
)
export const GetSingle = action<string>((call) => readPit(call, call.content))
export const Passed = action<PitReview>((call) => review(call, call.content, REVIEW.PASSED))
export const NotPassed = action<PitReview>((call) => review(call, call.content, REVIEW.REJECTED))
