import type { QueriedFilter } from '../../src/services/checkProblems/queries'
import type { SignedCall } from '../action'
import { projectsOf } from '../company/access'
import { OrgType } from '../company/records'
import { type CheckProblem, checkProblems, concerns, isCopied, isOfOwnBatch } from './checkProblems'
import { problemFilter } from './problemFilter'

export type ProblemCall = SignedCall<QueriedFilter | null>

/** The newest first, of the projects in which the asker has a part. With `seesAll` he sees whatever was found there. */
export function visibleProblems(
  call: SignedCall,
  isWanted: (problem: CheckProblem) => boolean,
  seesAll = false,
): CheckProblem[] {
  const places = new Set(projectsOf(call.store, call.asker.organisation).map(({ ProID }) => ProID))
  return call.store
    .table(checkProblems)
    .all()
    .filter((problem) => places.has(problem.ProID) && isWanted(problem))
    .filter((problem) => seesAll || concerns(call, problem) || isCopied(call, problem) || isOfOwnBatch(call, problem))
    .sort((one, other) => ((one.CreateTime ?? '') < (other.CreateTime ?? '') ? 1 : -1))
}

export const listedProblems = (call: ProblemCall) =>
  visibleProblems(call, problemFilter(call.store, call.content ?? {}))

const isForFirm =
  ({ asker: { organisation } }: SignedCall) =>
  ({ RectificationOrgID }: CheckProblem) =>
    RectificationOrgID === organisation.id

/** What the asker's firm has, or had, to put right. */
export const problemsOfFirm = (call: ProblemCall) => listedProblems(call).filter(isForFirm(call))

/**
 * Those that a page shows which follows them up: supervisors see as much as owners there. What waits for its
 * rectification is, to a firm, its own work, as its portal counts it; but somebody may look for what he reported.
 */
export function followedProblems(call: ProblemCall): CheckProblem[] {
  const { OrgType: type } = call.asker.organisation
  const isFirm = type === OrgType.mainContractor || type === OrgType.subcontractor
  if (isFirm && call.content?.UnRectification && !call.content.CreaterID) return problemsOfFirm(call)
  return visibleProblems(call, problemFilter(call.store, call.content ?? {}), type === OrgType.supervisor)
}
