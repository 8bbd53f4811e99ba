import { post } from '@/app/request'
import type { Happening } from '@/sync/seen'
import { PROBLEM_STATUS, statusAllows, STEP, type StepKind } from './actions'
import type { AnsweredStep, CheckProblemModel, ProblemTrackingModel } from './records'
import { problemSteps } from './states'

/** After these steps a reply or an approval is still valid, even if its author hasn't seen them. */
const NEUTRAL_STEPS: readonly number[] = [STEP.COMMUNICATE, STEP.CHANGE_DEADLINE]

export const happeningOf = (step: ProblemTrackingModel, pictures?: readonly string[]): Happening => ({
  ...step,
  id: step.ProblemTrackingID,
  kind: problemSteps[step.ProblemTrackingType] ?? { text: '处理' },
  text: step.Content,
  pictures,
  isMessage: NEUTRAL_STEPS.includes(Number(step.ProblemTrackingType)),
})

/** The creator of a problem may also approve it before it is rectified, which closes the problem. */
const acceptsStep = (kind: number, status: number) =>
  statusAllows(kind as StepKind, status) || (kind === STEP.AGREE && status === PROBLEM_STATUS.OPEN)

export interface AnsweredRecord {
  CheckProblemModel: CheckProblemModel
  ProblemTrackingList: AnsweredStep[] | null
}

async function readRecord(CheckProblemID: string) {
  const {
    PostContent: { CheckProblemModel, ProblemTrackingList },
  } = await post<AnsweredRecord>('GetSingleCheckProblem', { PostContent: CheckProblemID })
  const happened = (ProblemTrackingList ?? []).map(({ ProblemTrackingModel, ProblemTrackingImgList }) =>
    happeningOf(
      ProblemTrackingModel,
      (ProblemTrackingImgList ?? []).map(({ FileUrl }) => FileUrl),
    ),
  )
  return { problem: CheckProblemModel, happened }
}

/** Reads the steps on a problem from the server; null when the problem no longer accepts this kind of step. */
export async function happenedTo(CheckProblemID: string, kind: number): Promise<Happening[] | null> {
  const { problem, happened } = await readRecord(CheckProblemID)
  return acceptsStep(kind, Number(problem.Status)) ? happened : null
}
