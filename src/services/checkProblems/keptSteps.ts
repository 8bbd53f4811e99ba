import { signedInUser } from '@/app/permissions'
import { localRecords } from '@/sync/localRecords'
import { OPEN_STATUSES } from './actions'
import type { ProblemRecord } from './record'
import type { LocalStep } from './tracking'

const records = localRecords<LocalStep>('t_local_kept_tracking', { photos: ({ pics }) => pics })

type Named = Pick<LocalStep, 'CheckProblemID' | 'ProblemTrackingType'>

/** What somebody said to a problem and the server didn't take: it waits until he takes the same step again. */
export const KeptSteps = {
  keep: records.save,

  find: async ({ CheckProblemID, ProblemTrackingType }: Named): Promise<LocalStep | undefined> =>
    (await records.find({ CheckProblemID, ProblemTrackingType }))[0],

  /** Its author has taken the step anew. */
  forget: records.remove,

  /**
   * Those whose answer alone got lost stand in the record, behind what their author had seen there: he may have used the same
   * words before. And a problem that has come to its end takes none any more.
   */
  async forgetSettled({ problem: { CheckProblemID, Status }, steps }: ProblemRecord): Promise<void> {
    const kept = await records.find({ CheckProblemID })
    const isOver = !OPEN_STATUSES.includes(Status)
    const settled = kept.filter(({ Content, ProblemTrackingType: kind, seen }) => {
      const later = steps.slice(steps.findIndex(({ ProblemTrackingID }) => ProblemTrackingID === seen) + 1)
      return (
        isOver ||
        later.some(
          (step) =>
            step.CreaterID === signedInUser()?.ID &&
            step.Content === Content &&
            String(step.ProblemTrackingType) === String(kind),
        )
      )
    })
    for (const step of settled) await records.drop(step)
  },
}
