import { checkAuthCode, signedInUser } from '@/app/permissions'
import {
  assertStepNotLate,
  ChangedByOthersError,
  findOvertakingEvent,
  type RecordEvent,
  TICKED_IN_LIST,
} from '@/sync/seen'
import { DESIGN_PROBLEM_STATUS, DESIGN_PROBLEM_STEP, TRANSFER_LIST_ACTION, allowedDesignActions } from './actions'
import { BatchUpdateProblem, DesignInspectionCheckProblemList } from './lists'
import { GetDsCheckProblemInfos } from './problems'
import type { DesignProblemModel, DesignTrackingAnswer } from './records'
import { designStepTexts } from './states'

export const eventOfDesignStep = ({ ProblemTracking: step, ProblemImagesList }: DesignTrackingAnswer): RecordEvent => ({
  ...step,
  id: step.DesignInspectionProblemTrackingID,
  text: step.Content,
  kind: designStepTexts[step.ProblemTrackingType] ?? { text: '处理' },
  pictures: (ProblemImagesList ?? []).map(({ FileUrl }) => FileUrl),
  isMessage: step.ProblemTrackingType === DESIGN_PROBLEM_STEP.COMMUNICATE,
})

/** Throws if the step is late (see `assertStepNotLate`). `action`: the number of a step, or `TRANSFER_LIST_ACTION`. */
export const assertDesignStepNotLate = (id: string, action: number, seen?: string): Promise<void> =>
  assertStepNotLate(seen, async () => {
    const { CheckProblemModel, BaseInfoModel } = await GetDsCheckProblemInfos(id)
    const allowed = allowedDesignActions(CheckProblemModel, { ID: signedInUser()?.ID ?? '', hasRight: checkAuthCode })
    return {
      name: CheckProblemModel.ProblemDescription,
      happened: (BaseInfoModel ?? []).map(eventOfDesignStep),
      allowsStep: allowed.some((each) => each.id === action),
      stepText: action === TRANSFER_LIST_ACTION ? undefined : designStepTexts[action]?.text,
    }
  })

/** Joins the status and the fields that others see after a release into one text, to compare two versions of a problem. */
const releasedText = ({
  Status,
  PrincipalID,
  RetestID,
  ProblemDescription,
  Position,
  RectificationDate,
  ImgUrl,
}: Readonly<DesignProblemModel>) =>
  JSON.stringify([Status, PrincipalID, RetestID, ProblemDescription, Position, RectificationDate, ImgUrl])

/**
 * Releases problems to their principals. Throws if another user has corrected, released or voided one of them since the
 * list was loaded.
 */
export async function releaseShownDesignProblems(shown: readonly Readonly<DesignProblemModel>[]): Promise<void> {
  const [{ DesignInspectionBatchID } = { DesignInspectionBatchID: null }] = shown
  const present =
    (await DesignInspectionCheckProblemList({
      DesignInspectionBatchID: DesignInspectionBatchID ?? '',
      OrderBy: 'CreateTime desc',
      FilterStatus: DESIGN_PROBLEM_STATUS.VOID,
      IsDeleted: 0,
      Status: DESIGN_PROBLEM_STATUS.UNASSIGNED,
    })) ?? []
  const texts = new Map(present.map((problem) => [problem.DesignInspectionCheckProblemID, releasedText(problem)]))
  for (const problem of shown) {
    const id = problem.DesignInspectionCheckProblemID
    if (texts.get(id) === releasedText(problem)) continue
    const happened = ((await GetDsCheckProblemInfos(id)).BaseInfoModel ?? []).map(eventOfDesignStep)
    const news = findOvertakingEvent({ happened, allowsStep: false }, TICKED_IN_LIST)
    if (news) throw new ChangedByOthersError(news)
  }
  await BatchUpdateProblem(shown.map(({ DesignInspectionCheckProblemID }) => DesignInspectionCheckProblemID))
}
