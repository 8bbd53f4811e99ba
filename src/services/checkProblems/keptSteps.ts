import { signedInUser } from '@/app/permissions'
import { DBUtils } from '@/db'
import { OPEN_STATUSES } from './actions'
import type { ProblemRecord } from './record'
import type { LocalStep } from './tracking'

const TABLE = 't_local_kept_tracking'
const KEY = 'saveLocalTime'

type Named = Pick<LocalStep, 'CheckProblemID' | 'ProblemTrackingType'>

/** What somebody said to a problem and the server didn't take: it waits until he takes the same step again. */
export const KeptSteps = {
  keep: (step: LocalStep) => DBUtils.saveRecords(TABLE, KEY, step),

  find: async ({ CheckProblemID, ProblemTrackingType }: Named): Promise<LocalStep | undefined> =>
    (await DBUtils.sql.select<LocalStep>(TABLE, { CheckProblemID, ProblemTrackingType }))[0],

  forget: (saveLocalTime: string) => DBUtils.sql.delete(TABLE, { [KEY]: saveLocalTime }),

  /** Those whose answer alone got lost stand in the record; and a problem that has come to its end takes none any more. */
  async forgetSettled({ problem: { CheckProblemID, Status }, steps }: ProblemRecord): Promise<void> {
    const own = steps.filter(({ CreaterID }) => CreaterID === signedInUser()?.ID)
    const kept = await DBUtils.sql.select<LocalStep>(TABLE, { CheckProblemID })
    const isOver = !OPEN_STATUSES.includes(Status)
    const settled = kept.filter(({ Content, ProblemTrackingType: kind }) =>
      isOver || own.some((step) => step.Content === Content && String(step.ProblemTrackingType) === String(kind)))
    if (settled.length) await DBUtils.sql.delete(TABLE, { [KEY]: settled.map(({ saveLocalTime }) => saveLocalTime) })
  },
}
