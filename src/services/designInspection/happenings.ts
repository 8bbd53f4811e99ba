import { checkAuthCode, signedInUser } from '@/app/permissions'
import { DBUtils } from '@/db'
import { assertAllSeen, assertSeen, type Happening, lastByOthers, ofEach, Overtaken, seenOf } from '@/sync/seen'
import { groupBy } from '@/utils'
import { DESIGN_STATUS, DESIGN_STEP, designActions, HAND_OVER } from './actions'
import { BatchUpdateProblem, DesignInspectionCheckProblemList } from './lists'
import { BathReAssignPrincipaler, GetDsCheckProblemInfos } from './problems'
import type { DesignProblemModel, DesignTrackingAnswer, DesignTrackingModel, DesignTransfer } from './records'
import { designSteps } from './states'

const STEPS = 't_dsproblem_tracking'

export const designHappeningOf = ({ ProblemTracking: step, ProblemImagesList }: DesignTrackingAnswer): Happening => ({
  ...step,
  id: step.DesignInspectionProblemTrackingID,
  text: step.Content,
  kind: designSteps[step.ProblemTrackingType] ?? { text: '处理' },
  pictures: (ProblemImagesList ?? []).map(({ FileUrl }) => FileUrl),
  isMessage: step.ProblemTrackingType === DESIGN_STEP.COMMUNICATE,
})

/** What has happened to the problem; null where it takes no step of this kind any more. */
async function happenedTo(id: string, kind: number) {
  const { CheckProblemModel, BaseInfoModel } = await GetDsCheckProblemInfos(id)
  const allowed = designActions(CheckProblemModel, { ID: signedInUser()?.ID ?? '', holds: checkAuthCode })
  const happened = allowed.some((action) => action.id === kind) ? (BaseInfoModel ?? []).map(designHappeningOf) : null
  return { name: CheckProblemModel.ProblemDescription, happened }
}

/** Fails where somebody else has gone on with the problem, unless it takes no step of this kind any more: the server tells that. */
export const assertDesignSeen = (id: string, kind: number, seen: string): Promise<void> =>
  assertSeen(seen, async () => (await happenedTo(id, kind)).happened)

/** What the user knows of several problems, by id: see `seenOf`. */
export type DesignSeen = Readonly<Record<string, string>>

const seenById = (problems: readonly (readonly [id: string, happened: readonly Happening[] | null])[]): DesignSeen =>
  Object.fromEntries(problems.flatMap(([id, happened]) => (happened?.length ? [[id, seenOf(happened)]] : [])))

/** For a list that shows the phone's copies, which may be days old. */
export async function storedDesignSeen(ids: readonly string[]): Promise<DesignSeen> {
  const steps = await DBUtils.sql.select<DesignTrackingModel>(STEPS, { DesignInspectionCheckProblemID: ids })
  const byProblem = groupBy(steps, (step) => step.DesignInspectionCheckProblemID)
  return seenById(
    [...byProblem].map(([id, own]) => [
      id,
      own.map((ProblemTracking) => designHappeningOf({ ProblemTracking, ProblemImagesList: null })),
    ]),
  )
}

/** For a list that has just come from the server. */
export const presentDesignSeen = async (ids: readonly string[]): Promise<DesignSeen> =>
  seenById(await ofEach(ids, async (id) => [id, (await happenedTo(id, HAND_OVER)).happened] as const))

/** Hands problems to somebody else, as their author knows them. */
export async function handOver(
  ids: readonly string[],
  person: Omit<DesignTransfer, 'DesignInspectionCheckProblemID'>,
  seen: DesignSeen,
  saveLocalTime: string,
): Promise<void> {
  await assertAllSeen(
    ids.filter((id) => seen[id]),
    async (id) => {
      const { name, happened } = await happenedTo(id, HAND_OVER)
      const news = happened && lastByOthers(happened)
      return news && news.id !== seen[id] ? { id, name, news } : null
    },
  )
  const wishes = ids.map((id) => ({ DesignInspectionCheckProblemID: id, ...person }))
  await BathReAssignPrincipaler(wishes, { saveLocalTime })
}

/** Whom a problem reaches, and what he reads. */
const releasedText = ({
  PrincipalID,
  RetestID,
  ProblemDescription,
  Position,
  RectificationDate,
  ImgUrl,
}: Readonly<DesignProblemModel>) =>
  JSON.stringify([PrincipalID, RetestID, ProblemDescription, Position, RectificationDate, ImgUrl])

/** Releases problems as their list has shown them. Fails where somebody else has corrected one since then. */
export async function releaseProblems(shown: readonly Readonly<DesignProblemModel>[]): Promise<void> {
  const [{ DesignInspectionBatchID } = { DesignInspectionBatchID: null }] = shown
  const present =
    (await DesignInspectionCheckProblemList({
      DesignInspectionBatchID: DesignInspectionBatchID ?? '',
      OrderBy: 'CreateTime desc',
      FilterStatus: DESIGN_STATUS.VOID,
      IsDeleted: 0,
      Status: DESIGN_STATUS.UNASSIGNED,
    })) ?? []
  const texts = new Map(present.map((problem) => [problem.DesignInspectionCheckProblemID, releasedText(problem)]))
  for (const problem of shown) {
    const id = problem.DesignInspectionCheckProblemID
    if ((texts.get(id) ?? releasedText(problem)) === releasedText(problem)) continue
    const last = lastByOthers(((await GetDsCheckProblemInfos(id)).BaseInfoModel ?? []).map(designHappeningOf))
    if (last) throw new Overtaken(last)
  }
  await BatchUpdateProblem(shown.map(({ DesignInspectionCheckProblemID }) => DesignInspectionCheckProblemID))
}
