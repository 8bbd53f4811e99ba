import type { FollowUpFilter } from '../../src/services/checkProblems/queries'
import type { SignedCall } from '../action'
import { projectsOfOrganisation } from '../company/access'
import { OrgType } from '../company/records'
import {
  type CheckProblem,
  checkProblems,
  hasAskerPartInProblem,
  isProblemCopiedToAsker,
  isProblemFromBatchOfAsker,
} from './checkProblems'
import { createProblemFilterCheck } from './problemFilter'

export type ProblemCall = SignedCall<FollowUpFilter | null>

/**
 * The wanted problems of the asker's projects, newest first. Without `seesAll`, only those in which he has a part or of
 * which he gets a copy; people of the owner see all anyway.
 */
export function findVisibleProblems(
  call: SignedCall,
  isWanted: (problem: CheckProblem) => boolean,
  seesAll = false,
): CheckProblem[] {
  const places = new Set(projectsOfOrganisation(call.store, call.asker.organisation).map(({ ProID }) => ProID))
  return call.store
    .table(checkProblems)
    .all()
    .filter((problem) => places.has(problem.ProID) && isWanted(problem))
    .filter(
      (problem) =>
        seesAll ||
        hasAskerPartInProblem(call, problem) ||
        isProblemCopiedToAsker(call, problem) ||
        isProblemFromBatchOfAsker(call, problem),
    )
    .sort((one, other) => ((one.CreateTime ?? '') < (other.CreateTime ?? '') ? 1 : -1))
}

export const findVisibleProblemsByFilter = (call: ProblemCall) =>
  findVisibleProblems(call, createProblemFilterCheck(call.store, call.content ?? {}))

const isForFirm =
  ({ asker: { organisation } }: SignedCall) =>
  ({ RectificationOrgID }: CheckProblem) =>
    RectificationOrgID === organisation.id

/** The problems that match the filter and that the asker's firm has to rectify or has rectified. */
export const findProblemsOfFirm = (call: ProblemCall) => findVisibleProblemsByFilter(call).filter(isForFirm(call))

/**
 * The problems for pages that follow them up. Supervisors see all problems of their projects, like owners. A contractor
 * who asks for unrectified problems gets those that his firm has to rectify, unless he filters by author.
 */
export function findFollowedProblems(call: ProblemCall): CheckProblem[] {
  const { OrgType: type } = call.asker.organisation
  const isFirm = type === OrgType.mainContractor || type === OrgType.subcontractor
  if (isFirm && call.content?.UnRectification && !call.content.CreaterID) return findProblemsOfFirm(call)
  return findVisibleProblems(
    call,
    createProblemFilterCheck(call.store, call.content ?? {}),
    type === OrgType.supervisor,
  )
}
