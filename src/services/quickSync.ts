import { shell } from '@shell'
import { loadSteps, type Report, type SyncProject, type SyncStep } from '@/sync/area'
import { fetchPictures } from '@/sync/pictures'
import { attemptStep } from '@/sync/run'
import { tellPages } from '@/sync/storedLists'
import { takeTurn } from '@/sync/turn'
import { noteBegun, noteOutcomes, type StepOutcome, wasInterrupted } from '@/sync/unfinished'
import { ProjectGetSynchronizeAuthorityProjectList } from './baseData'
import { confirmProject } from './currentProject'
import { currentProject } from './projects'

/** What the first half of the scale holds: for most lists a unit when the answer has come, and one when it is stored. */
const UNITS = 46

/** Counts up to so many units of one download, each once. */
function unitsOf(count: () => void) {
  let counted = 0
  return (units: number) => {
    for (; counted < units; counted++) count()
  }
}

interface PicturedOutcome extends StepOutcome {
  /** Those that the step's rows name. */
  pictures: string[]
}

async function runStep(step: SyncStep, project: SyncProject, count: () => void): Promise<PicturedOutcome> {
  const units = step.isExtra ? 0 : (step.quickUnits ?? 2)
  const countTo = unitsOf(count)
  const run = typeof step.quick === 'function' ? step.quick : step.run
  let result: unknown
  const failure = await attemptStep(step, async () => {
    result = await run({
      projects: [project],
      report: (percent) => {
        if (percent === 100) countTo(units - 1)
      },
    })
  })
  if (failure && units) count()
  else countTo(units)
  return { step, failure, pictures: step.namesPictures && !failure ? (result as string[]) : [] }
}

/** The last step brings the pictures that the others have named. */
async function runSteps(
  steps: SyncStep[],
  project: SyncProject,
  { report, count, letGo }: { report: Report; count: () => void; letGo: () => void },
) {
  const downloads = steps.filter(({ quick }) => quick)
  const last = steps.filter(({ section }) => section === 'downloadPic')
  const ended = await noteBegun(last, true)
  const outcomes = await Promise.all(downloads.map((step) => runStep(step, project, count)))
  tellPages()
  letGo()
  const pictures = outcomes.flatMap((outcome) => outcome.pictures)
  const reportRest: Report = (percent) => report(50 + percent / 2)
  const fetching: StepOutcome[] = []
  for (const step of last) {
    // Nobody names once more what a phone that has stopped didn't get to fetch: its tables do.
    const isOwed = await wasInterrupted(step)
    if (!isOwed && !pictures.length) continue
    const fetch = () =>
      isOwed ? step.run({ projects: [project], report: reportRest }) : fetchPictures(pictures, reportRest)
    fetching.push({ step, failure: await attemptStep(step, fetch) })
  }
  const failures = await noteOutcomes([...outcomes, ...fetching], { isQuick: true, ended })
  report(100)
  if (fetching.length && !failures.length) shell.toast('同步完成')
}

/** Answers the project that is up to date now. */
async function refresh(report: Report, letGo: () => void): Promise<string | undefined> {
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
  await runSteps(await loadSteps(), project, { report, count, letGo })
  return project.ProID
}

let waiting: Promise<void> | null = null
const listeners = new Set<Report>()

/** The user may go over to another project meanwhile. */
async function refreshCurrent(report: Report, begun: () => void): Promise<void> {
  for (;;) {
    const [before, done] = await takeTurn(async (letGo) => {
      begun()
      const project = currentProject()?.ProID
      return [project, await refresh(report, letGo)]
    })
    const now = currentProject()?.ProID
    if (now === before || now === done) return
  }
}

/**
 * Brings the current project up to date. While another synchronisation runs, however many times this is asked for, it
 * runs once afterwards, for the project that is current then.
 */
export async function desktopSyncHandler(progress: Report): Promise<void> {
  listeners.add(progress)
  if (!waiting) {
    const run = refreshCurrent(
      (percent) => listeners.forEach((listener) => listener(percent)),
      () => {
        if (waiting === run) waiting = null
      },
    )
    waiting = run
  }
  await waiting.finally(() => listeners.delete(progress))
}
