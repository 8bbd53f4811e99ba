import {
  type PitReview,
  type PitListFilter,
  PIT_REVIEW_STATUS,
  type SchemePitFilter,
} from '../../../../src/services/foundationPits/records'
import { action, createPagedResult } from '../../../action'
import { newestPitObservations } from '../../../figures/foundationPits'
import { findPitsOfAsker, findSchemePits, readPit, reviewPit } from '../../../work/foundationPits'

export const GetAppPageList = action<PitListFilter>((call) =>
  createPagedResult(findPitsOfAsker(call, call.content), call.page),
)
export const GetPageList = action<SchemePitFilter>((call) =>
  createPagedResult(findSchemePits(call, call.content), call.page),
)
export const GetLastList = action<{ ProjectRegionOrgID?: string | null } | null>((call) =>
  newestPitObservations({ ...call, content: { RegionOrgID: call.content?.ProjectRegionOrgID } }),
)
export const GetSingle = action<string>((call) => readPit(call, call.content))
export const Passed = action<PitReview>((call) => reviewPit(call, call.content, PIT_REVIEW_STATUS.PASSED))
export const NotPassed = action<PitReview>((call) => reviewPit(call, call.content, PIT_REVIEW_STATUS.REJECTED))
