import { shell } from '@shell'
import { DBUtils } from '@/db'
import { loadSyncSteps, type ReportProgress, type SyncProject, type SyncStep } from '@/sync/area'
import { downloadMissingPictures } from '@/sync/pictures'
import { attemptSyncStep } from '@/sync/run'
import { deleteRowsByIds, createChangedRowsWriter } from '@/sync/store'
import { tellPagesOfSynchronisation } from '@/sync/storedLists'
import { runSynchronisationAlone } from '@/sync/turn'
import { noteSyncStepOutcomes, type SyncStepOutcome } from '@/sync/unfinished'
import { distinct } from '@/utils'
import { ProjectGetSynchronizeAuthorityProjectList } from './baseData'
import { ensureCurrentProject } from './currentProject'
import { currentProject } from './projects'

/**
 * Number of units in the first half of the progress, while records are downloaded. Most lists count two units: one when
 * the response has arrived, one when it is stored.
 */
const UNITS = 46
/** Table with the addresses of pictures that quick synchronisations still have to download. */
const MISSING = 'T_IMAGE_MISSING'

/**
 * Returns a function that raises a download's counted units to a given number. Calls `count` once for each new unit.
 */
function unitsOf(count: () => void) {
  let counted = 0
  return (units: number) => {
    for (; counted < units; counted++) count()
  }
}

async function runStep(step: SyncStep, project: SyncProject, count: () => void): Promise<SyncStepOutcome> {
  const units = step.isUncounted ? 0 : (step.quickUnits ?? 2)
  const countTo = unitsOf(count)
  const run = typeof step.quick === 'function' ? step.quick : step.run
  const failure = await attemptSyncStep(step, async () => {
    const result = await run({
      projects: [project],
      report: (percent) => {
        if (percent === 100) countTo(units - 1)
      },
    })
    if (!step.namesPictures) return
    await createChangedRowsWriter(MISSING, 'address')(distinct(result as string[]).map((address) => ({ address })))
  })
  if (failure && units) count()
  else countTo(units)
  return { step, failure }
}

/** Runs the downloads of a quick synchronisation, then fetches the pictures that they have named. */
async function runSteps(
  steps: SyncStep[],
  project: SyncProject,
  { report, count, letGo }: { report: ReportProgress; count: () => void; letGo: () => void },
) {
  const downloads = steps.filter(({ quick }) => quick)
  const outcomes = await Promise.all(downloads.map((step) => runStep(step, project, count)))
  tellPagesOfSynchronisation()
  letGo()
  const pictures = (await DBUtils.sql.select<{ address: string }>(MISSING)).map(({ address }) => address)
  const last = steps.find(({ section }) => section === 'downloadPic')
  if (last && pictures.length) {
    const failure = await attemptSyncStep(last, async () => {
      await downloadMissingPictures(pictures, (percent) => report(50 + percent / 2))
      await deleteRowsByIds([MISSING], 'address', pictures)
    })
    outcomes.push({ step: last, failure })
  }
  const failures = await noteSyncStepOutcomes(outcomes, true)
  report(100)
  if (pictures.length && !failures.length) shell.toast('同步完成')
}

/** Synchronises the current project and returns its id; undefined if the user has no projects. */
async function refresh(report: ReportProgress, letGo: () => void): Promise<string | undefined> {
  let units = 0
  const count = () => report((++units / UNITS) * 50)
  const countTo = unitsOf(count)
  const projects = await ProjectGetSynchronizeAuthorityProjectList(undefined, (percent) => {
    if (percent === 100) countTo(1)
  })
  countTo(2)
  const project = ensureCurrentProject(projects)
  if (!project) {
    report(50)
    return undefined
  }
  await runSteps(await loadSyncSteps(), project, { report, count, letGo })
  return project.ProID
}

let waiting: Promise<void> | null = null
const listeners = new Set<ReportProgress>()

/** Synchronises the current project. If the user has chosen another project meanwhile, synchronises that one, too. */
async function refreshCurrent(report: ReportProgress, begun: () => void): Promise<void> {
  for (;;) {
    const [before, done] = await runSynchronisationAlone(async (letGo) => {
      begun()
      const project = currentProject()?.ProID
      return [project, await refresh(report, letGo)]
    })
    const now = currentProject()?.ProID
    if (now === before || now === done) return
  }
}

/**
 * Synchronises the current project. Calls during a running synchronisation wait until it has ended, then share one new
 * run.
 */
export async function desktopSyncHandler(progress: ReportProgress): Promise<void> {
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
