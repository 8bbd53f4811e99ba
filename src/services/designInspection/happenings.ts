import { checkAuthCode, signedInUser } from '@/app/permissions'
import {
  assertNoNewEvents,
  assertNotOvertaken,
  type RecordEvent,
  lastEventByOthers,
  ChangedByOthersError,
} from '@/sync/seen'
import { DESIGN_PROBLEM_STATUS, DESIGN_PROBLEM_STEP, allowedDesignActions, designStatusAllowsStep } from './actions'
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

/**
 * Throws when another user has changed the problem since the event with the id `seen`, or when his last step doesn't
 * allow this one. Doesn't throw when the user may no longer take the step: the server then refuses it.
 */
export const assertNoNewDesignEvents = (id: string, kind: number, seen: string): Promise<void> =>
  assertNoNewEvents(seen, async () => {
    const { CheckProblemModel, BaseInfoModel } = await GetDsCheckProblemInfos(id)
    const happened = (BaseInfoModel ?? []).map(eventOfDesignStep)
    if (!designStatusAllowsStep(kind, CheckProblemModel.Status))
      assertNotOvertaken(happened, { seen, kind: designStepTexts[kind]?.text })
    const allowed = allowedDesignActions(CheckProblemModel, { ID: signedInUser()?.ID ?? '', hasRight: checkAuthCode })
    return allowed.some((action) => action.id === kind) ? happened : null
  })

/** Joins the fields that other users see after a release into one text, to compare two versions of a problem. */
const releasedText = ({
  PrincipalID,
  RetestID,
  ProblemDescription,
  Position,
  RectificationDate,
  ImgUrl,
}: Readonly<DesignProblemModel>) =>
  JSON.stringify([PrincipalID, RetestID, ProblemDescription, Position, RectificationDate, ImgUrl])

/**
 * Releases problems to their principals. Throws if another user has corrected one of the problems since the list was
 * loaded.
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
    if ((texts.get(id) ?? releasedText(problem)) === releasedText(problem)) continue
    const last = lastEventByOthers(((await GetDsCheckProblemInfos(id)).BaseInfoModel ?? []).map(eventOfDesignStep))
    if (last) throw new ChangedByOthersError(last)
  }
  await BatchUpdateProblem(shown.map(({ DesignInspectionCheckProblemID }) => DesignInspectionCheckProblemID))
}
