import { INSPECTION_BATCH_STATUS } from '../../src/services/specialInspection/scores'
import type { SignedCall } from '../action'
import { filterRows, isInIdList } from '../company/lists'
import { projects } from '../company/records'
import { checkProblems, findPendingPerson, problemTrackings } from './checkProblems'
import {
  inspectionBatchClasses,
  inspectionBatchDetails,
  type InspectionBatch,
  inspectionBatches,
} from './specialInspection'
import { PROBLEM_TYPE } from '../../src/services/checkProblems/actions'

export interface BatchFilter extends Record<string, unknown> {
  RegionOrgID?: string | null
  /**
   * 0: the inspection or one of its problems waits for the asker. 1: he has acted, and nothing waits for him. 2: he
   * gets a copy.
   */
  Type?: 0 | 1 | 2
}

/** The batches that match the filter, in the order that it names. */
export function findBatchesByFilter({ store, content }: SignedCall<BatchFilter>): InspectionBatch[] {
  const { RegionOrgID, ...fields } = content
  const places = new Set(
    store
      .table(projects)
      .all()
      .filter((project) => !RegionOrgID || project.RegionOrgID === RegionOrgID)
      .map(({ ProID }) => ProID),
  )
  return filterRows(
    store
      .table(inspectionBatches)
      .all()
      .filter(({ ProID }) => places.has(ProID)),
    fields,
  )
}

/** IDs of the batches whose inspection, or one of whose problems, waits for the asker. */
function waitingBatches({ store, asker: { account } }: SignedCall, batches: readonly InspectionBatch[]): Set<unknown> {
  const own = batches.filter(
    ({ Status, PrincipalID }) => Status === INSPECTION_BATCH_STATUS.OPEN && isInIdList(PrincipalID, account.ID),
  )
  const problems = store
    .table(checkProblems)
    .where({ ProblemType: PROBLEM_TYPE.SPECIAL })
    .filter((problem) => findPendingPerson(store, problem) === account.ID)
  return new Set([
    ...own.map(({ InspectionBatchID }) => InspectionBatchID),
    ...problems.map(({ CheckBatchID }) => CheckBatchID),
  ])
}

/** IDs of the batches that the asker has changed or scored, or on whose problems he has acted. */
function handledBatches({ store, asker: { account } }: SignedCall, batches: readonly InspectionBatch[]): Set<unknown> {
  const own = { CreaterID: account.ID }
  const steps = new Set(
    store
      .table(problemTrackings)
      .where(own)
      .map(({ CheckProblemID }) => CheckProblemID),
  )
  return new Set([
    ...batches
      .filter(({ handlers }) => handlers.includes(account.ID))
      .map(({ InspectionBatchID }) => InspectionBatchID),
    ...[...store.table(inspectionBatchClasses).where(own), ...store.table(inspectionBatchDetails).where(own)].map(
      (row) => row.InspectionBatchID,
    ),
    ...store
      .table(checkProblems)
      .where({ ProblemType: PROBLEM_TYPE.SPECIAL })
      .filter(({ CheckProblemID }) => steps.has(CheckProblemID))
      .map(({ CheckBatchID }) => CheckBatchID),
  ])
}

/** The batches in one of the asker's lists: to do, done or copied. */
export function listBatchesOfAsker(call: SignedCall<BatchFilter>): InspectionBatch[] {
  const batches = findBatchesByFilter(call)
  const type = Number(call.content.Type)
  if (type === 2) return batches.filter(({ CcAccountStr }) => isInIdList(CcAccountStr, call.asker.account.ID))
  const waiting = waitingBatches(call, batches)
  if (type === 0) return batches.filter(({ InspectionBatchID: id }) => waiting.has(id))
  const handled = handledBatches(call, batches)
  return batches.filter(({ InspectionBatchID: id }) => handled.has(id) && !waiting.has(id))
}
