import { DBUtils } from '@/db'
import { releasePhotos } from '@/native/photos/owners'
import type { StepKind } from './actions'
import type { LocalStep } from './tracking'

const TABLE = 't_local_unfinished_tracking'
/** In ms. Most problems are settled by then, and nobody comes back to their forms. */
const KEPT_FOR = 30 * 24 * 3600 * 1000

type UnfinishedStep = LocalStep & { keptAt: number }

async function removeStale() {
  const steps = await DBUtils.sql.select<UnfinishedStep>(TABLE)
  const stale = steps.filter(({ keptAt }) => keptAt < Date.now() - KEPT_FOR)
  if (!stale.length) return
  await DBUtils.sql.delete(TABLE, { saveLocalTime: stale.map(({ saveLocalTime }) => saveLocalTime) })
  await releasePhotos(stale.flatMap(({ pics }) => pics))
}

/** What somebody has begun to say to a problem. It is there again when the same form opens. */
export const UnfinishedStepService = {
  async read(CheckProblemID: string, ProblemTrackingType: StepKind): Promise<LocalStep | undefined> {
    await removeStale()
    return (await DBUtils.sql.select<LocalStep>(TABLE, { CheckProblemID, ProblemTrackingType }))[0]
  },
  keep: (step: LocalStep) => DBUtils.saveRecords(TABLE, 'saveLocalTime', { ...step, keptAt: Date.now() }),
  remove: (CheckProblemID: string, ProblemTrackingType: StepKind) =>
    DBUtils.sql.delete(TABLE, { CheckProblemID, ProblemTrackingType }),
}
