import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { refusalOf } from '@/app/request'
import { storage } from '@/native/stores'
import { UserError } from '@/utils/userError'
import { loadSteps, type StepContext, type SyncStep } from './area'
import { UnsentError, type UnsentRecord } from './queue'
import { reasonOf, SILENCE } from './reason'
import { type SectionKey, sections } from './sections'
import { tellPages } from './storedLists'
import { takeTurn } from './turn'
import { noteBegun, noteOutcomes, type StepOutcome } from './unfinished'

/** How far a section is: what its progress ring shows. */
export interface SectionState {
  title: string
  desc: string
  /** Steps done, with the running one's share as a fraction. */
  nowVal: number
  total: number
  /** -1: a step has failed. -2: all of them. */
  status: 0 | -1 | -2
  coutWarning: number
  /** Shows that the section's turn has come, or is about to. */
  wating: boolean
  running: boolean
}

export type SectionStates = Record<SectionKey, SectionState>

export interface StepFailure {
  name: string
  /** What the server or the phone said; empty when the name says it all. */
  reason: string
  /** What an upload could not send. */
  records?: UnsentRecord[]
}

export async function emptyStates(): Promise<SectionStates> {
  const steps = await loadSteps()
  const entries = Object.entries(sections).map(([key, texts]) => [
    key,
    {
      ...texts,
      nowVal: 0,
      total: steps.filter(({ section, isExtra }) => section === key && !isExtra).length,
      status: 0,
      coutWarning: 0,
      wating: false,
      running: false,
    },
  ])
  return Object.fromEntries(entries) as SectionStates
}

/** Does the work of a step and tells why it failed, where it did; the user hears of it at once. */
export async function attemptStep(
  { name, order }: SyncStep,
  work: () => Promise<unknown>,
  complaint: (error: unknown) => string | null = () => `${name} 出现异常`,
): Promise<StepFailure | null> {
  try {
    await work()
    return null
  } catch (error) {
    logFailure(error, order)
    // Once the login has ended, the user has read so.
    const text = storage('UserToken') ? complaint(error) : null
    if (text) shell.toast(text)
    return {
      name,
      reason: reasonOf(error),
      ...(error instanceof UnsentError && { records: error.records }),
    }
  }
}

/** The server has had its say, at least about one of the records that nobody else has handled. */
const isAnswered = (failure: unknown): boolean =>
  failure instanceof UnsentError
    ? failure.records.some(({ reason, isTooLate }) => reason && reason !== SILENCE && !isTooLate)
    : refusalOf(failure) !== null

const complaintOf =
  ({ name, complaint = `${name} 出现异常`, complainsOfAnswers }: SyncStep) =>
  (error: unknown) =>
    complainsOfAnswers && !isAnswered(error) ? null : complaint

/** While the last rows of a section are stored, the next one shows already that its turn comes; after these it doesn't. */
const ENDING_QUIETLY: SectionKey[] = ['updata', 'batch']

function announceNext(section: SectionKey, states: SectionStates) {
  const keys = Object.keys(sections) as SectionKey[]
  const next = keys[keys.indexOf(section) + 1]
  if (next && !ENDING_QUIETLY.includes(section)) states[next].wating = true
}

/** Null also for a step that was left out because the projects could not be had: that failure has its name already. */
async function runStep(step: SyncStep, states: SectionStates, context: StepContext): Promise<StepFailure | null> {
  const state = states[step.section]
  const before = state.nowVal
  const isLeftOut = step.needsProjects && !context.projects?.length
  if (!state.running) Object.assign(state, { running: true, wating: step.section !== 'updata' })
  context.report = (percent) => {
    if (step.isExtra) return
    // A step may begin anew with each record that it sends; the ring doesn't run back.
    state.nowVal = Math.max(state.nowVal, before + percent / 100)
    if (state.nowVal === state.total) announceNext(step.section, states)
  }
  const failure = isLeftOut
    ? null
    : await attemptStep(
        step,
        () => {
          if (!storage('UserToken')) throw new UserError('登录已失效')
          return step.run(context)
        },
        complaintOf(step),
      )
  if (step.isExtra) return failure
  state.nowVal = before + 1
  if (failure || (isLeftOut && !context.projects)) state.status = ++state.coutWarning === state.total ? -2 : -1
  return failure
}

/** A failed step doesn't stop the others; but once the login has ended, they all fail. */
async function runSteps(steps: readonly SyncStep[], states: SectionStates, letGo: () => void): Promise<StepFailure[]> {
  const failures: StepFailure[] = []
  const outcomes: StepOutcome[] = []
  const context: StepContext = { projects: null, report: () => undefined }
  for (const [place, step] of steps.entries()) {
    if (step.section === 'downloadPic') {
      // The pictures may take minutes, in which another synchronisation may mend what has failed.
      failures.push(...(await noteOutcomes(outcomes.splice(0))))
      tellPages()
      letGo()
    }
    const failure = await runStep(step, states, context)
    states[step.section].running = steps[place + 1]?.section === step.section
    outcomes.push({ step, failure })
  }
  return [...failures, ...(await noteOutcomes(outcomes))]
}

/** Sends what waits on this phone, and brings everything on it up to date. */
export function synchronise(states: SectionStates): Promise<StepFailure[]> {
  return takeTurn(async (letGo) => {
    const steps = await loadSteps()
    await noteBegun(steps.filter(({ section }) => section !== 'updata'))
    return runSteps(steps, states, letGo)
  })
}

/** Sends what has come to wait while a synchronisation is still fetching pictures. */
export function sendMeanwhile(states: SectionStates): Promise<StepFailure[]> {
  return takeTurn(async (letGo) => {
    const uploads = (await loadSteps()).filter(({ section }) => section === 'updata')
    states.updata = (await emptyStates()).updata
    return runSteps(uploads, states, letGo)
  })
}
