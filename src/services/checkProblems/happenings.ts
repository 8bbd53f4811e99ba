import { post } from '@/app/request'
import type { RecordBeforeStep, RecordEvent } from '@/sync/seen'
import { problemStatusAllowsStep, PROBLEM_STEP, type ProblemStepKind, UNFINISHED_PROBLEM_STATUSES } from './actions'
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

export interface ProblemRecordResponse {
  CheckProblemModel: CheckProblemModel
  ProblemTrackingList: ProblemStepResponse[] | null
}

/** Approvals are accepted in every unfinished status: closings are sent as approvals. */
const acceptsStep = (kind: number, status: number) =>
  kind === PROBLEM_STEP.AGREE
    ? UNFINISHED_PROBLEM_STATUSES.includes(status)
    : problemStatusAllowsStep(kind as ProblemStepKind, status)

/** Reads the steps on a problem from the server, and whether its status allows this kind of step. */
export async function readProblemBeforeStep(CheckProblemID: string, kind: number): Promise<RecordBeforeStep> {
  const {
    PostContent: { CheckProblemModel, ProblemTrackingList },
  } = await post<ProblemRecordResponse>('GetSingleCheckProblem', { PostContent: CheckProblemID })
  const happened = (ProblemTrackingList ?? []).map(({ ProblemTrackingModel, ProblemTrackingImgList }) =>
    eventOfProblemStep(
      ProblemTrackingModel,
      (ProblemTrackingImgList ?? []).map(({ FileUrl }) => FileUrl),
    ),
  )
  return {
    name: CheckProblemModel.ProblemDescription,
    happened,
    allowsStep: acceptsStep(kind, Number(CheckProblemModel.Status)),
    stepText: problemStepTexts[kind]?.text,
  }
}
