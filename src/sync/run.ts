import { shell } from '@shell'
import { storage } from '@/native/stores'
import { Utils } from '@/utils'
import { loadSteps, type StepContext, type SyncProject, type SyncStep } from './area'
import { UnsentError, type UnsentRecord } from './queue'
import { isSilence, reasonOf } from './reason'
import { type SectionKey, sections } from './sections'
import { takeTurn } from './turn'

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
  /** It is this section's turn, and nothing has arrived yet. */
  wating: boolean
}

export type SectionStates = Record<SectionKey, SectionState>

export interface StepFailure {
  name: string
  /** What the server or the phone said; empty when the name says it all. */
  reason: string
  /** What an upload could not send. */
  records?: UnsentRecord[]
  /** The server didn't answer. */
  isSilent?: true
}

/** A dead connection may take minutes to fail, each time. */
const SILENCES_MOST = 3

export async function emptyStates(): Promise<SectionStates> {
  const steps = await loadSteps()
  const entries = Object.entries(sections).map(([key, texts]) => [key, {
    ...texts, nowVal: 0, total: steps.filter(({ section }) => section === key).length, status: 0, coutWarning: 0,
    wating: false,
  }])
  return Object.fromEntries(entries) as SectionStates
}

/** Runs a step and tells why it failed, where it did. */
export async function attemptStep(step: SyncStep, work: () => Promise<unknown>): Promise<StepFailure | null> {
  try {
    await work()
    return null
  } catch (error) {
    Utils.showErrorTips(error, 'synchronisation', step.order)
    shell.toast(`${step.name} 出现异常`)
    return {
      name: step.name, reason: reasonOf(error), ...(error instanceof UnsentError && { records: error.records }),
      ...(isSilence(error) && { isSilent: true }),
    }
  }
}

/** Null also for a step that was left out because the projects could not be had: that failure has its name already. */
async function runStep(step: SyncStep, state: SectionState, context: StepContext): Promise<StepFailure | null> {
  const before = state.nowVal
  const isLeftOut = step.needsProjects && !context.projects?.length
  state.wating = before === 0
  context.report = (percent) => {
    // A step may begin anew with each record that it sends; the ring doesn't run back.
    state.nowVal = Math.max(state.nowVal, before + Math.min(percent, 99) / 100)
    if (percent > 0) state.wating = false
  }
  const failure = isLeftOut ? null : await attemptStep(step, () => step.run(context))
  Object.assign(state, { nowVal: before + 1, wating: false })
  if (failure || (isLeftOut && !context.projects)) state.status = ++state.coutWarning === state.total ? -2 : -1
  return failure
}

/** Where each further step would only fail in the same way. */
function obstacle(silences: number): string | null {
  if (!storage('UserToken')) return '登录已失效'
  if (silences === SILENCES_MOST) return '网络不稳定，其余内容没有同步'
  return shell.network.type() === 'none' ? '网络已断开' : null
}

/**
 * Sends what waits on this phone, and brings everything on it up to date. A failed step doesn't stop the others.
 * `projectsKnown` hears the projects as soon as they have arrived.
 */
export function synchronise(
  states: SectionStates, projectsKnown?: (projects: SyncProject[]) => void,
): Promise<StepFailure[]> {
  return takeTurn(async () => {
    const failures: StepFailure[] = []
    const context: StepContext = { projects: null, report: () => undefined }
    let silences = 0
    for (const step of await loadSteps()) {
      const name = obstacle(silences)
      if (name) return [...failures, { name, reason: '' }]
      const knewProjects = context.projects !== null
      const failure = await runStep(step, states[step.section], context)
      if (failure) failures.push(failure)
      silences = failure?.isSilent ? silences + 1 : 0
      if (!knewProjects && context.projects) projectsKnown?.(context.projects)
    }
    return failures
  })
}
