import { worksForOwnerOrSupervision, worksForOwner } from '../../config/organisations'
import { isFalseFlag } from '../../utils/flags'
import { isRealId } from '../../utils/noId'
import type { MaterialAcceptanceModel, MaterialTrack } from './records'

// The phone and the sample server share this module, so it must not import code that only one of them can run.

export const MATERIAL_STATUS = {
  ARRIVAL: 1,
  SUPERVISOR: 2,
  OWNER: 3,
  ACCEPTED: 4,
  FAILED: 5,
  EXIT: 6,
  LEFT: 7,
  DOWNGRADED: 8,
  VOID: 255,
} as const

export const LABORATORY_TEST_STATUS = { FIRST: 1, PASSED: 2, FAILED: 3, SECOND: 4 } as const

export const MATERIAL_TRACK_TYPE = {
  ARRIVED: 1,
  FIRST_PASSED: 2,
  PASSED: 3,
  FAILED: 4,
  FAILED_EXIT: 5,
  EXIT_AGREED: 6,
  DOWNGRADED: 7,
  TEST_PASSED: 8,
  TEST_REPEATED: 9,
  TEST_FAILED: 10,
  SENT_BACK: 11,
  VOID: 255,
} as const

const TEST_RESULTS: readonly number[] = [
  MATERIAL_TRACK_TYPE.TEST_PASSED,
  MATERIAL_TRACK_TYPE.TEST_REPEATED,
  MATERIAL_TRACK_TYPE.TEST_FAILED,
]

export const isLaboratoryTestResult = ({ TrackingModel }: MaterialTrack) =>
  TEST_RESULTS.includes(TrackingModel.MaterialAcceptanceType)

/** Whether the arrival was ever confirmed. Stays true after the batch was sent back. */
export const hasMaterialArrived = (tracks: readonly MaterialTrack[]) =>
  tracks.some(({ TrackingModel }) => TrackingModel.MaterialAcceptanceType === MATERIAL_TRACK_TYPE.ARRIVED)

/** Whether a record names a person: it must hold both the id and the name. */
export const hasPersonIdAndName = (id: string | null | undefined, name: string | null | undefined) =>
  isRealId(id) && Boolean(name)

/** A user. His organisation decides which steps he can take, whichever person the record names. */
export interface ActingMaterialUser {
  OrgModel: { id: string; OrgType: number }
}

type Judged = Pick<
  MaterialAcceptanceModel,
  | 'Status'
  | 'IsAcceptance'
  | 'IsInspection'
  | 'InspectionStatus'
  | 'IsPullSuccess'
  | 'RecipientOrgID'
  | 'SupervisorOrgID'
  | 'ConstructionOrgID'
>

type Batch = Judged & { hasTestResult: boolean }

function partiesOf(record: Judged, actor: ActingMaterialUser) {
  const { id } = actor.OrgModel
  const isOf = (organisation: string | null | undefined) => Boolean(id) && organisation === id
  return {
    receiver: isOf(record.RecipientOrgID),
    supervisor: isOf(record.SupervisorOrgID),
    acceptor: isOf(record.ConstructionOrgID),
    owner: worksForOwner(actor),
    mayRequireTest: worksForOwnerOrSupervision(actor),
  }
}

type Parties = ReturnType<typeof partiesOf>

const { ARRIVAL, SUPERVISOR, EXIT, LEFT } = MATERIAL_STATUS
const { FIRST, SECOND } = LABORATORY_TEST_STATUS
const AT_OWNER = MATERIAL_STATUS.OWNER

const tests =
  (...statuses: number[]) =>
  ({ IsInspection, InspectionStatus }: Batch, { supervisor, acceptor }: Parties) =>
    Boolean(IsInspection) && statuses.includes(InspectionStatus ?? 0) && (supervisor || acceptor)

const ownerAt =
  (status: number) =>
  ({ Status }: Batch, { owner }: Parties) =>
    Status === status && owner

const supervises =
  (isFollowed: boolean) =>
  ({ Status, IsAcceptance }: Batch, { supervisor }: Parties) =>
    Status === SUPERVISOR && Boolean(IsAcceptance) === isFollowed && supervisor

/** For each step: whether the batch allows it now, and whether the user's party may take it. */
const gates = {
  confirmArrival: ({ Status }: Batch, { receiver }: Parties) => Status === ARRIVAL && receiver,
  edit: ({ Status }: Batch, { receiver, owner }: Parties) =>
    (Status === ARRIVAL && (receiver || owner)) || (Status === SUPERVISOR && owner),

  /** The supervisor's check, if the owner's acceptance follows. */
  passFirst: supervises(true),
  failFirst: supervises(true),
  /** The supervisor's check, if no acceptance by the owner follows. */
  passFinally: supervises(false),
  failFinally: supervises(false),

  accept: ownerAt(AT_OWNER),
  failWithExit: ownerAt(AT_OWNER),
  failWithDowngrade: ownerAt(AT_OWNER),

  agreeToExit: ownerAt(EXIT),
  downgrade: ownerAt(EXIT),

  supplyAgain: ({ Status }: Batch, { receiver }: Parties) => Status === LEFT && receiver,
  sendBack: ({ Status }: Batch, { supervisor, acceptor }: Parties) =>
    (Status === SUPERVISOR && supervisor) || (Status === AT_OWNER && acceptor),
  cancel: ({ Status, IsPullSuccess }: Batch, { owner }: Parties) =>
    ([ARRIVAL, SUPERVISOR, AT_OWNER, EXIT] as number[]).includes(Status) && isFalseFlag(IsPullSuccess) && owner,

  passTest: tests(FIRST, SECOND),
  repeatTest: tests(FIRST),
  failTest: tests(FIRST, SECOND),
  switchTest: ({ hasTestResult }: Batch, { mayRequireTest }: Parties) => !hasTestResult && mayRequireTest,
}

export type MaterialStepName = keyof typeof gates

const stepNames = Object.keys(gates) as MaterialStepName[]

const batchOf = (record: Judged, tracks: readonly MaterialTrack[]): Batch => ({
  ...record,
  hasTestResult: tracks.some(isLaboratoryTestResult),
})

/** The steps that the user can take now. */
export function findMaterialStepsOpenTo(
  record: Judged,
  tracks: readonly MaterialTrack[],
  actor: ActingMaterialUser,
): MaterialStepName[] {
  const parties = partiesOf(record, actor)
  return stepNames.filter((step) => gates[step](batchOf(record, tracks), parties))
}

const everybody: Parties = { receiver: true, supervisor: true, acceptor: true, owner: true, mayRequireTest: true }

/** Whether the batch allows the step now, whichever party takes it. */
export const isMaterialStepOpenToAnyParty = (
  record: Judged,
  tracks: readonly MaterialTrack[],
  step: MaterialStepName,
) => gates[step](batchOf(record, tracks), everybody)
