import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { refusalOf } from '@/app/request'
import { storage } from '@/native/stores'
import { UserError } from '@/utils/userError'
import { loadSyncSteps, type SyncStepContext, type SyncStep } from './area'
import { UnsentRecordsError, type UnsentRecord } from './queue'
import { failureReasonText, NETWORK_BROKEN_TEXT } from './reason'
import { type SyncSectionKey, syncSections } from './sections'
import { tellPagesOfSynchronisation } from './storedLists'
import { runSynchronisationAlone } from './turn'
import { noteBegunSyncSteps, noteSyncStepOutcomes, type SyncStepOutcome } from './unfinished'

/** The state of a section, as its progress ring shows it. */
export interface SyncSectionState {
  title: string
  desc: string
  /** Number of finished steps, plus the finished fraction of the running one. */
  nowVal: number
  total: number
  /** -1 when some steps have failed, -2 when all have. */
  status: 0 | -1 | -2
  coutWarning: number
  /** Whether the ring shows the download icon. */
  wating: boolean
  running: boolean
}

export type SyncSectionStates = Record<SyncSectionKey, SyncSectionState>

export interface SyncStepFailure {
  name: string
  /** In the user's words; may be empty. */
  reason: string
  /** The records that an upload could not send. */
  records?: UnsentRecord[]
}

export async function createSyncSectionStates(): Promise<SyncSectionStates> {
  const steps = await loadSyncSteps()
  const entries = Object.entries(syncSections).map(([key, texts]) => [
    key,
    {
      ...texts,
      nowVal: 0,
      total: steps.filter(({ section, isUncounted }) => section === key && !isUncounted).length,
      status: 0,
      coutWarning: 0,
      wating: false,
      running: false,
    },
  ])
  return Object.fromEntries(entries) as SyncSectionStates
}

/**
 * Runs the `work` of a step. If it fails, shows the message from `complaint`, if any, and returns the failure.
 * Otherwise returns null.
 */
export async function attemptSyncStep(
  { name, order }: SyncStep,
  work: () => Promise<unknown>,
  complaint: (error: unknown) => string | null = () => `${name} 出现异常`,
): Promise<SyncStepFailure | null> {
  try {
    await work()
    return null
  } catch (error) {
    logFailure(error, order)
    // Without a login there is no message: the user has been told already.
    const text = storage('UserToken') ? complaint(error) : null
    if (text) shell.toast(text)
    return {
      name,
      reason: failureReasonText(error),
      ...(error instanceof UnsentRecordsError && { records: error.records }),
    }
  }
}

/** Whether to show a message about a failed step. False for a broken network, for example. */
const needsMessage = (failure: unknown): boolean =>
  failure instanceof UnsentRecordsError
    ? failure.records.some(({ reason, isTooLate }) => reason && reason !== NETWORK_BROKEN_TEXT && !isTooLate)
    : refusalOf(failure) !== null

const complaintOf =
  ({ name, complaint = `${name} 出现异常`, complainsOnlyOfRefusals }: SyncStep) =>
  (error: unknown) =>
    complainsOnlyOfRefusals && !needsMessage(error) ? null : complaint

/** After these sections, the next section shows its download icon only when it begins. */
const ENDING_QUIETLY: SyncSectionKey[] = ['updata', 'batch']

function announceNext(section: SyncSectionKey, states: SyncSectionStates) {
  const keys = Object.keys(syncSections) as SyncSectionKey[]
  const next = keys[keys.indexOf(section) + 1]
  if (next && !ENDING_QUIETLY.includes(section)) states[next].wating = true
}

/** Runs a step and returns its failure, or null. Leaves out a step that needs projects if there are none. */
async function runStep(
  step: SyncStep,
  states: SyncSectionStates,
  context: SyncStepContext,
): Promise<SyncStepFailure | null> {
  const state = states[step.section]
  const before = state.nowVal
  const isLeftOut = step.needsProjects && !context.projects?.length
  if (!state.running) Object.assign(state, { running: true, wating: step.section !== 'updata' })
  context.report = (percent) => {
    if (step.isUncounted) return
    // Keeps the ring from running backwards: a step may report from 0 again for each record that it sends.
    state.nowVal = Math.max(state.nowVal, before + percent / 100)
    if (state.nowVal === state.total) announceNext(step.section, states)
  }
  const failure = isLeftOut
    ? null
    : await attemptSyncStep(
        step,
        () => {
          if (!storage('UserToken')) throw new UserError('登录已失效')
          return step.run(context)
        },
        complaintOf(step),
      )
  if (step.isUncounted) return failure
  state.nowVal = before + 1
  if (failure || (isLeftOut && !context.projects)) state.status = ++state.coutWarning === state.total ? -2 : -1
  return failure
}

/** Runs the steps one after another, and returns their failures. A failed step doesn't stop the others. */
async function runSteps(
  steps: readonly SyncStep[],
  states: SyncSectionStates,
  letGo: () => void,
): Promise<SyncStepFailure[]> {
  const failures: SyncStepFailure[] = []
  const outcomes: SyncStepOutcome[] = []
  const context: SyncStepContext = { projects: null, report: () => undefined }
  for (const [place, step] of steps.entries()) {
    if (step.section === 'downloadPic') {
      // Notes the failures before the pictures are downloaded, which may take minutes: another synchronisation may
      // repeat the failed steps meanwhile.
      failures.push(...(await noteSyncStepOutcomes(outcomes.splice(0))))
      tellPagesOfSynchronisation()
      letGo()
    }
    const failure = await runStep(step, states, context)
    states[step.section].running = steps[place + 1]?.section === step.section
    outcomes.push({ step, failure })
  }
  return [...failures, ...(await noteSyncStepOutcomes(outcomes))]
}

/** Runs the full synchronisation: sends the records that wait on this phone, then downloads all changes. */
export function runFullSynchronisation(states: SyncSectionStates): Promise<SyncStepFailure[]> {
  return runSynchronisationAlone(async (letGo) => {
    const steps = await loadSyncSteps()
    await noteBegunSyncSteps(steps.filter(({ section }) => section !== 'updata'))
    return runSteps(steps, states, letGo)
  })
}

/** Sends the records that wait while a full synchronisation is still fetching pictures. */
export function sendRecordsDuringPictureDownload(states: SyncSectionStates): Promise<SyncStepFailure[]> {
  return runSynchronisationAlone(async (letGo) => {
    const uploads = (await loadSyncSteps()).filter(({ section }) => section === 'updata')
    states.updata = (await createSyncSectionStates()).updata
    return runSteps(uploads, states, letGo)
  })
}
