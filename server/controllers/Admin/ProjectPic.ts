import type { DrawingFilter } from '../../../src/services/pileFoundation/records'
import { action, createPagedResult } from '../../action'
import { projectDrawings } from '../../dictionaries/records'
import { findPileDrawings } from '../../work/pileFoundation'

export const LoadProjectPic = action<string>(
  ({ content, store }) => store.table(projectDrawings).get(content ?? '') ?? null,
)

export const GetPageByOrgType = action<DrawingFilter>((call) =>
  createPagedResult(findPileDrawings(call, call.content), call.page),
)
