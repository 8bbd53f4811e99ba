import { shell } from '@shell'
import { ProjectGetSynchronizeAuthorityProjectList } from '@/services/baseData'
import { currentProject } from '@/services/projects'
import { loadSteps, type Report, type SyncProject, type SyncStep } from './area'
import { confirmProject } from './currentProject'
import { shares } from './download'
import { attemptStep, type StepFailure } from './run'
import { takeTurn } from './turn'

const PICTURES = 'downloadPic'

async function runSteps(steps: SyncStep[], project: SyncProject, report: Report): Promise<StepFailure[]> {
  const reports = shares(steps.length, report)
  const failures = await Promise.all(steps.map((step, index) => attemptStep(step, async () => {
    const run = typeof step.quick === 'function' ? step.quick : step.run
    await run({ projects: [project], report: reports[index]! })
    reports[index]!(100)
  })))
  return failures.filter((failure) => failure !== null)
}

/** Answers the project that is up to date now. */
async function refresh(report: Report): Promise<string | undefined> {
  const project = confirmProject(await ProjectGetSynchronizeAuthorityProjectList())
  if (!project) {
    report(100)
    return undefined
  }
  const steps = await loadSteps()
  const failures = await runSteps(steps.filter(({ quick }) => quick), project, (percent) => report(percent / 2))
  const pictures = steps.filter(({ section }) => section === PICTURES)
  failures.push(...await runSteps(pictures, project, (percent) => report(50 + percent / 2)))
  report(100)
  if (!failures.length) shell.toast('同步完成')
  return project.ProID
}

let waiting: Promise<void> | null = null
const listeners = new Set<Report>()

/**
 * Brings the current project up to date. While another synchronisation runs, however many times this is asked for, it
 * runs once afterwards, for the project that is current then.
 */
export async function desktopSyncHandler(progress: Report): Promise<void> {
  listeners.add(progress)
  waiting ??= takeTurn(async () => {
    waiting = null
    const report: Report = (percent) => listeners.forEach((listener) => listener(percent))
    for (;;) {
      const before = currentProject()?.ProID
      const done = await refresh(report)
      const now = currentProject()?.ProID
      // The user may have gone over to another project meanwhile.
      if (now === before || now === done) return
    }
  })
  await waiting.finally(() => listeners.delete(progress))
}
