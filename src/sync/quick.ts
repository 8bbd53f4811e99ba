import { shell } from '@shell'
import { ProjectGetSynchronizeAuthorityProjectList } from '@/services/baseData'
import { currentProject } from '@/services/projects'
import { loadSteps, type Report, type SyncProject, type SyncStep } from './area'
import { confirmProject } from './currentProject'
import { fetchPictures } from './pictures'
import { attemptStep } from './run'
import { takeTurn } from './turn'

/** What the first half of the scale holds: for most lists a unit when the answer has come, and one when it is stored. */
const UNITS = 46

/** Counts up to so many units of one download, each once. */
function unitsOf(count: () => void) {
  let counted = 0
  return (units: number) => { for (; counted < units; counted++) count() }
}

/** Answers the pictures that the step's rows name, or null when it failed. */
async function runStep(step: SyncStep, project: SyncProject, count: () => void): Promise<string[] | null> {
  const units = step.quickUnits ?? 2
  const countTo = unitsOf(count)
  const run = typeof step.quick === 'function' ? step.quick : step.run
  let result: unknown
  const failure = await attemptStep(step.name, step.order, async () => {
    result = await run({ projects: [project], report: (percent) => { if (percent === 100) countTo(units - 1) } })
  })
  if (failure) count()
  else countTo(units)
  return failure ? null : step.namesPictures ? result as string[] : []
}

/** Answers the project that is up to date now. */
async function refresh(report: Report): Promise<string | undefined> {
  let units = 0
  const count = () => report((++units / UNITS) * 50)
  const countTo = unitsOf(count)
  const projects = await ProjectGetSynchronizeAuthorityProjectList(undefined, (percent) => {
    if (percent === 100) countTo(1)
  })
  countTo(2)
  const project = confirmProject(projects)
  if (!project) {
    report(50)
    return undefined
  }
  const steps = (await loadSteps()).filter(({ quick }) => quick)
  const results = await Promise.all(steps.map((step) => runStep(step, project, count)))
  const pictures = results.flatMap((addresses) => addresses ?? [])
  const failure = pictures.length
    ? await attemptStep('图片下载', undefined, () => fetchPictures(pictures, (percent) => report(50 + percent / 2)))
    : null
  report(100)
  if (pictures.length && !failure && !results.includes(null)) shell.toast('同步完成')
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
