import { shell } from '@shell'
import { DBUtils } from '@/db'
import { loadSteps, type Report, type SyncProject, type SyncStep } from '@/sync/area'
import { fetchPictures } from '@/sync/pictures'
import { attemptStep } from '@/sync/run'
import { removeRecords, storeChanges } from '@/sync/store'
import { tellPages } from '@/sync/storedLists'
import { takeTurn } from '@/sync/turn'
import { noteOutcomes, type StepOutcome } from '@/sync/unfinished'
import { distinct } from '@/utils'
import { ProjectGetSynchronizeAuthorityProjectList } from './baseData'
import { confirmProject } from './currentProject'
import { currentProject } from './projects'

/** What the first half of the scale holds: for most lists a unit when the answer has come, and one when it is stored. */
const UNITS = 46
/** Pictures that quick synchronisations have named, and that have still to come. */
const MISSING = 'T_IMAGE_MISSING'

/** Counts up to so many units of one download, each once. */
function unitsOf(count: () => void) {
  let counted = 0
  return (units: number) => {
    for (; counted < units; counted++) count()
  }
}

async function runStep(step: SyncStep, project: SyncProject, count: () => void): Promise<StepOutcome> {
  const units = step.isExtra ? 0 : (step.quickUnits ?? 2)
  const countTo = unitsOf(count)
  const run = typeof step.quick === 'function' ? step.quick : step.run
  const failure = await attemptStep(step, async () => {
    const result = await run({
      projects: [project],
      report: (percent) => {
        if (percent === 100) countTo(units - 1)
      },
    })
    if (!step.namesPictures) return
    await storeChanges(MISSING, 'address')(distinct(result as string[]).map((address) => ({ address })))
  })
  if (failure && units) count()
  else countTo(units)
  return { step, failure }
}

/** The last step brings the pictures that the others have named. */
async function runSteps(
  steps: SyncStep[],
  project: SyncProject,
  { report, count, letGo }: { report: Report; count: () => void; letGo: () => void },
) {
  const downloads = steps.filter(({ quick }) => quick)
  const outcomes = await Promise.all(downloads.map((step) => runStep(step, project, count)))
  tellPages()
  letGo()
  const pictures = (await DBUtils.sql.select<{ address: string }>(MISSING)).map(({ address }) => address)
  const last = steps.find(({ section }) => section === 'downloadPic')
  if (last && pictures.length) {
    const failure = await attemptStep(last, async () => {
      await fetchPictures(pictures, (percent) => report(50 + percent / 2))
      await removeRecords([MISSING], 'address', pictures)
    })
    outcomes.push({ step: last, failure })
  }
  const failures = await noteOutcomes(outcomes, true)
  report(100)
  if (pictures.length && !failures.length) shell.toast('同步完成')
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
