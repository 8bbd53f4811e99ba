import { post } from '@/app/request'
import type { Happening } from '@/sync/seen'
import { PROBLEM_STATUS, statusAllows, STEP, type StepKind } from './actions'
import type { AnsweredStep, CheckProblemModel, ProblemTrackingModel } from './records'
import { problemSteps } from './states'

/** Another deadline, too, leaves a reply or its acceptance what it is. */
const SAID: readonly number[] = [STEP.COMMUNICATE, STEP.CHANGE_DEADLINE]

export const happeningOf = (step: ProblemTrackingModel, pictures?: readonly string[]): Happening => ({
  ...step,
  id: step.ProblemTrackingID,
  kind: problemSteps[step.ProblemTrackingType] ?? { text: '处理' },
  text: step.Content,
  pictures,
  isMessage: SAID.includes(Number(step.ProblemTrackingType)),
})

/** Its author may close a problem by an agreement before anybody has rectified it. */
const mayCount = (kind: number, status: number) =>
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

/** Null where the problem is past a step of this kind. */
export async function happenedTo(CheckProblemID: string, kind: number): Promise<Happening[] | null> {
  const { problem, happened } = await readRecord(CheckProblemID)
  return mayCount(kind, Number(problem.Status)) ? happened : null
}
