import { signedInUser } from '@/app/permissions'
import { createLocalRecordStore } from '@/sync/localRecords'
import { UNFINISHED_PROBLEM_STATUSES } from './actions'
import type { ProblemRecord } from './record'
import type { LocalProblemStep } from './tracking'

const records = createLocalRecordStore<LocalProblemStep>('t_local_kept_tracking', { photos: ({ pics }) => pics })

type Named = Pick<LocalProblemStep, 'CheckProblemID' | 'ProblemTrackingType'>

/** Steps that could not be sent. When the user takes such a step again, the form starts with its text and photos. */
export const FailedProblemSteps = {
  keep: records.save,

  find: async ({ CheckProblemID, ProblemTrackingType }: Named): Promise<LocalProblemStep | undefined> =>
    (await records.find({ CheckProblemID, ProblemTrackingType }))[0],

  /** Deletes a step and its photos. Keeps photos that are still needed on the phone. */
  remove: records.remove,

  /**
   * Deletes steps that the server has stored although its response was lost. If the problem is finished, deletes all
   * its steps that are kept here.
   */
  async removeSettled({ problem: { CheckProblemID, Status }, steps }: ProblemRecord): Promise<void> {
    const kept = await records.find({ CheckProblemID })
    const isOver = !UNFINISHED_PROBLEM_STATUSES.includes(Status)
    const settled = kept.filter(({ Content, pics, ProblemTrackingType: kind, seen }) => {
      // Ignores the steps up to `seen`: the author may have sent the same text before.
      const later = steps.slice(steps.findIndex(({ ProblemTrackingID }) => ProblemTrackingID === seen) + 1)
      return (
        isOver ||
        later.some(
          (step) =>
            step.CreaterID === signedInUser()?.ID &&
            step.Content === Content &&
            // Otherwise a second message with the text of the first would be deleted with its photo.
            step.imgs.length === pics.length &&
            String(step.ProblemTrackingType) === String(kind),
        )
      )
    })
    for (const step of settled) await records.drop(step)
  },
}
