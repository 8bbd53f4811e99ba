/*
 * Keeps the monitoring schemes of foundation pits and their observations, answers lists and single
 * views, and lets the reviewer decide on an observation. Stored observations carry points, files,
 * copies and the opinion besides the shared model, and `createPitResponse` cuts these off for
 * answers. The state shown for a scheme is derived from its observations by `findPitState`. A
 * review first updates the observation, then passes one work step to both the tasks and the
 * messages.
 */
import {
  type FoundationPit,
  type PitFile,
  type PitPoint,
  type PitRecord,
  type PitReview,
  type PitScheme,
  type PitListFilter,
  PIT_REVIEW_STATUS,
  type SchemeFile,
  type SchemePitFilter,
  type SchemeRecord,
} from '../../src/services/foundationPits/records'
import { throwRefusal, type SignedCall, State } from '../action'
import { filterRows, omitFields } from '../company/lists'
import { performOnce } from '../company/receipts'
import { projects } from '../company/records'
import { defineTable } from '../store/table'
import { assignTasks, sendMessage, type WorkStep } from './tasks'

export interface StoredPitScheme extends PitScheme {
  ProID: string
  CreateTime: string
  files: SchemeFile[]
}

export interface StoredPit extends FoundationPit {
  ProID: string
  points: PitPoint[]
  files: PitFile[]
  /** Accounts that get a copy. */
  copied: string[]
  Opinion: string | null
}

export const foundationPitSchemes = defineTable<StoredPitScheme>('foundationPitScheme', 'FoundationPitSchemeID', {
  project: 'ProID',
})
export const foundationPits = defineTable<StoredPit>('foundationPit', 'FoundationPitID', { project: 'ProID' })

export const PIT_MODULE_CODE = 20
export const PIT_MESSAGE_CODE = 26

export const createPitResponse = (pit: StoredPit): FoundationPit =>
  omitFields(pit, 'points', 'files', 'copied', 'Opinion')

export function findPitsOfAsker(
  { store, asker: { account } }: SignedCall,
  { State: tab, ...wish }: PitListFilter,
): FoundationPit[] {
  // Tab 3 goes by the copies alone. Otherwise the asker must be the reviewer, and comparing the
  // two conditions splits the rows: tab 1 gets the waiting ones, any other value the decided ones.
  const mine = (pit: StoredPit) =>
    tab === 3
      ? pit.copied.includes(account.ID)
      : pit.ReviewerID === account.ID && (pit.Status === PIT_REVIEW_STATUS.WAITING) === (tab === 1)
  // `State` was taken out of `wish` because it names a tab, not a value to filter the rows by.
  return filterRows(store.table(foundationPits).all().filter(mine), { ...wish }).map(createPitResponse)
}

export const findSchemePits = ({ store }: SignedCall, wish: SchemePitFilter): FoundationPit[] =>
  filterRows(store.table(foundationPits).all(), { ...wish }).map(createPitResponse)

export function readPit({ store }: SignedCall, id: string): PitRecord {
  const pit = store.table(foundationPits).get(id) ?? throwRefusal('该监测记录不存在')
  return {
    FoundationPitModel: createPitResponse(pit),
    FoundationPitDetailsList: pit.points,
    FoundationPitFileList: pit.files,
  }
}

export const PIT_STATE = { WARNING: 1, NORMAL: 2 } as const

/**
 * The newest observation of a pit, the state that it found, and whether an earlier one was a warning. Without
 * observations, the state is that of the scheme.
 */
export function findPitState({ ObservationState }: PitScheme, observations: readonly Readonly<StoredPit>[]) {
  // `filter` returns a new array, so sorting leaves the caller's list alone. Times are compared as
  // text, newest first.
  const [newest, ...earlier] = observations
    .filter(({ IsDeleted }) => !IsDeleted)
    .sort((one, other) => (one.CreateTime < other.CreateTime ? 1 : -1))
  // With a warning on Monday and a normal result on Tuesday, the state is normal and the
  // historical warning is true. A warning in the newest observation alone doesn't count as
  // historical.
  return {
    newest,
    ObservationState: newest?.ObservationState ?? ObservationState,
    IsHistoricalWarning: earlier.some((pit) => pit.ObservationState === PIT_STATE.WARNING),
  }
}

export function readPitScheme({ store }: SignedCall, id: string): SchemeRecord {
  const scheme = store.table(foundationPitSchemes).get(id) ?? throwRefusal('该监测方案不存在')
  const { ObservationState } = findPitState(scheme, store.table(foundationPits).where({ FoundationPitSchemeID: id }))
  // The derived state comes after the spread, so it replaces the one stored in the scheme.
  return {
    FoundationPitSchemeModel: { ...(omitFields(scheme, 'files') as PitScheme), ObservationState },
    FoundationPitSchemeFileList: scheme.files,
  }
}

/** The reviewer passes or rejects an observation. Its author and all who have a copy get a message. */
export function reviewPit(call: SignedCall, { FoundationPitID: id, Opinion }: PitReview, Status: number): void {
  const {
    store,
    asker: { account },
  } = call
  // The checks are inside the action because a repeat finds the observation already decided and
  // would otherwise be refused. A repeat only replaces the opinion and sends nothing.
  performOnce(
    call,
    `review pit ${id} ${Status}`,
    () => {
      const pit = store.table(foundationPits).get(id) ?? throwRefusal('该监测记录不存在')
      if (pit.ReviewerID !== account.ID) throwRefusal('您不是该记录的审核人')
      if (pit.Status !== PIT_REVIEW_STATUS.WAITING) throwRefusal('该记录已审核', State.alreadyHandled)
      store.table(foundationPits).update(id, { Status, Opinion })
      const title = Status === PIT_REVIEW_STATUS.PASSED ? '基坑监测审核通过' : '基坑监测审核不通过'
      // An empty `next` names nobody for a further step. Without an opinion, the text is just the
      // code of the pit.
      const step: WorkStep = {
        module: PIT_MODULE_CODE,
        record: id,
        place: store.table(projects).get(pit.ProID)!,
        next: [],
        title,
        code: PIT_MESSAGE_CODE,
        text: Opinion ? `${pit.FoundationPitCode}：${Opinion}` : pit.FoundationPitCode,
      }
      assignTasks(store, step)
      // The set keeps an author who also has a copy from getting the message twice.
      for (const person of new Set([pit.CreaterID, ...pit.copied])) sendMessage(store, person, step)
      return true
    },
    { correct: () => void store.table(foundationPits).update(id, { Opinion }) },
  )
}
