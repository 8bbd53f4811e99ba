import { post } from '@/app/request'
import { assertNotOvertaken, type RecordEvent } from '@/sync/seen'
import { PROBLEM_STATUS, problemStatusAllowsStep, PROBLEM_STEP, type ProblemStepKind } from './actions'
import type { ProblemStepResponse, CheckProblemModel, ProblemTrackingModel } from './records'
import { problemStepTexts } from './states'

/** A user can still reply or approve without having seen these steps. */
const NEUTRAL_STEPS: readonly number[] = [PROBLEM_STEP.COMMUNICATE, PROBLEM_STEP.CHANGE_DEADLINE]

export const eventOfProblemStep = (step: ProblemTrackingModel, pictures?: readonly string[]): RecordEvent => ({
  ...step,
  id: step.ProblemTrackingID,
  kind: problemStepTexts[step.ProblemTrackingType] ?? { text: '处理' },
  text: step.Content,
  pictures,
  isMessage: NEUTRAL_STEPS.includes(Number(step.ProblemTrackingType)),
})

/** Accepts an approval even before the problem is rectified: the creator can close a problem that way. */
const acceptsStep = (kind: number, status: number) =>
  problemStatusAllowsStep(kind as ProblemStepKind, status) ||
  (kind === PROBLEM_STEP.AGREE && status === PROBLEM_STATUS.OPEN)

export interface ProblemRecordResponse {
  CheckProblemModel: CheckProblemModel
  ProblemTrackingList: ProblemStepResponse[] | null
}

async function readRecord(CheckProblemID: string) {
  const {
    PostContent: { CheckProblemModel, ProblemTrackingList },
  } = await post<ProblemRecordResponse>('GetSingleCheckProblem', { PostContent: CheckProblemID })
  const happened = (ProblemTrackingList ?? []).map(({ ProblemTrackingModel, ProblemTrackingImgList }) =>
    eventOfProblemStep(
      ProblemTrackingModel,
      (ProblemTrackingImgList ?? []).map(({ FileUrl }) => FileUrl),
    ),
  )
  return { problem: CheckProblemModel, happened }
}

/** Reads the steps on a problem from the server; null when the problem no longer accepts this kind of step. */
export async function readProblemEvents(CheckProblemID: string, kind: number): Promise<RecordEvent[] | null> {
  const { problem, happened } = await readRecord(CheckProblemID)
  return acceptsStep(kind, Number(problem.Status)) ? happened : null
}

/** Like `readProblemEvents`, but throws if another user's step is the reason why the problem no longer accepts this one. */
export async function readEventsBeforeProblemChange(CheckProblemID: string, kind: number, seen?: string) {
  const { problem, happened } = await readRecord(CheckProblemID)
  if (acceptsStep(kind, Number(problem.Status))) return happened
  assertNotOvertaken(happened, { seen, kind: problemStepTexts[kind]?.text })
  return null
}
