import type { DrawingFilter } from '../../../src/services/pileFoundation/records'
import { action, paged } from '../../action'
import { projectPics } from '../../dictionaries/records'
import { findPileDrawings } from '../../work/pileFoundation'

export const LoadProjectPic = action<string>(
  ({ content, store }) => store.table(projectPics).get(content ?? '') ?? null,
)

export const GetPageByOrgType = action<DrawingFilter>((call) => paged(findPileDrawings(call, call.content), call.page))
