import { ApplicationEx } from '@/app/objectStorage'
import { post } from '@/app/request'
import type { EndpointKey } from '@/config/requestUrl'
import { NativeUtil } from '@/native'
import { findCopies } from '@/native/photos/imageCache'
import { noteChanged } from '@/sync/changedHere'
import { sendAlone } from '@/sync/queue'
import { assertSeen } from '@/sync/seen'
import { withWaitingSteps } from '@/sync/tracking'
import { byTime, dayText, logged, timeText } from '@/utils'
import { OPEN_STATUSES, STEP, type StepKind } from './actions'
import { readProblem, refreshCopy, removeProblems, storedProblem, storedSteps } from './copies'
import { type AnsweredRecord, happenedTo } from './happenings'
import { marksOf, placePath } from './places'
import { stepPlan } from './plan'
import type { CheckProblemModel, PlanMark, ProblemTrackingModel } from './records'

export interface ShownProblem extends CheckProblemModel {
  positionText: string
  IsMark: PlanMark[]
  /** "yyyy-MM-dd" */
  RectificationDateText: string
}

export interface ShownStep extends ProblemTrackingModel {
  imgs: {
    thumb: string
    FileUrl: string
    /** As the record names it. */
    address: string
  }[]
}

/** A problem with all that happened to it, the oldest first. */
export interface ProblemRecord {
  problem: ShownProblem
  steps: ShownStep[]
}

function shownProblem(problem: CheckProblemModel): ShownProblem {
  const RectificationDateText = dayText(problem.RectificationDate)
  return { ...problem, positionText: placePath(problem), IsMark: marksOf(problem), RectificationDateText }
}

function shownSteps(steps: readonly { step: ProblemTrackingModel; pictures: readonly string[] }[]): ShownStep[] {
  return byTime(steps.map(({ step, pictures }) => ({ ...step, pictures }))).map(({ pictures, ...step }) => ({
    ...step,
    CreateTime: timeText(step.CreateTime, 'yyyy-MM-dd hh:mm:ss'),
    imgs: pictures.map((address) => {
      const FileUrl = ApplicationEx.fillSourceHost(address)
      return { thumb: ApplicationEx.getPublicThumbnail(FileUrl), FileUrl, address }
    }),
  }))
}

/** Shows the phone's own copies of the pictures, where it has them. A long record has hundreds. */
async function withOwnPictures(steps: ShownStep[]): Promise<ShownStep[]> {
  const pictures = steps.flatMap(({ imgs }) => imgs)
  const copies = await findCopies(pictures.map(({ address }) => address))
  for (const picture of pictures) {
    const copy = copies.get(picture.address)
    if (!copy) continue
    picture.thumb = NativeUtil.transformUriToPlusLocal(copy.thumbnail || copy.path)
    picture.FileUrl = NativeUtil.transformUriToPlusLocal(copy.path)
  }
  return steps
}

/** What still waits on this phone changes nothing any more once the problem has come to its end. */
async function withOwnSteps(problem: CheckProblemModel): Promise<CheckProblemModel> {
  return OPEN_STATUSES.includes(problem.Status) ? (await withWaitingSteps(stepPlan, [problem]))[0]! : problem
}

async function askServer(CheckProblemID: string): Promise<AnsweredRecord> {
  const { PostContent } = await post<AnsweredRecord>('GetSingleCheckProblem', { PostContent: CheckProblemID })
  return { ...PostContent, CheckProblemModel: readProblem(PostContent.CheckProblemModel) }
}

const recordOf = ({ CheckProblemModel, ProblemTrackingList }: AnsweredRecord): ProblemRecord => ({
  problem: shownProblem(CheckProblemModel),
  steps: shownSteps(
    (ProblemTrackingList ?? []).map(({ ProblemTrackingModel, ProblemTrackingImgList }) => ({
      step: ProblemTrackingModel,
      pictures: (ProblemTrackingImgList ?? []).map(({ FileUrl }) => FileUrl),
    })),
  ),
})

/** What was changed in a problem's record besides its steps; `saveLocalTime` as for these. */
interface Change {
  saveLocalTime: string
  /** See `TrackingStep`. */
  seen?: string
}

export interface Transfer extends Change {
  CheckProblemID: string
  ContractorsID: string
  ContractorsName: string
  RectificationID: string
  RectificationName: string
  RectificationOrgID: string
  /** The reason. */
  Content: string
}

export interface Assignment extends Change, Omit<Transfer, 'CheckProblemID' | 'Content'> {
  CheckProblemIDList: string[]
  RetestID: string
  RetestName: string
  RetestOrgID: string
  CcAccountStr: string
  CcAccountNameStr: string
}

export interface DeadlineChange extends Change {
  CheckProblemID: string
  /** "yyyy/MM/dd 23:59:59" */
  RectificationDate: string
  Content: string
}

interface Subject {
  CheckProblemID?: string
  /** With `seen` there is one; from a list there may be more. */
  CheckProblemIDList?: string[]
}

const change =
  <Content extends Change>(key: EndpointKey, kind: StepKind) =>
  ({ saveLocalTime, seen, ...content }: Content) =>
    sendAlone({ saveLocalTime }, async (send) => {
      const { CheckProblemID, CheckProblemIDList: ids = [] }: Subject = content
      await assertSeen(seen, () => happenedTo(CheckProblemID ?? ids[0]!, kind))
      const answer = await send(key, content)
      noteChanged(...(CheckProblemID ? [CheckProblemID] : ids))
      return answer
    })

export const ProblemRecordService = {
  /** The record as the server has it. */
  followedRecord: async (CheckProblemID: string) => recordOf(await askServer(CheckProblemID)),

  /** The same with what waits on this phone, whose copy is brought up to date. */
  async GetSingleCheckProblem(CheckProblemID: string): Promise<ProblemRecord> {
    const answer = await askServer(CheckProblemID)
    await refreshCopy(answer).catch(logged('refreshCopy'))
    return recordOf({ ...answer, CheckProblemModel: await withOwnSteps(answer.CheckProblemModel) })
  },

  /** The record as the last synchronisation brought it; null when it isn't on the phone. */
  async storedRecord(CheckProblemID: string): Promise<ProblemRecord | null> {
    const problem = await storedProblem(CheckProblemID)
    if (!problem) return null
    const steps = (await storedSteps(CheckProblemID)).map((step) => ({ step, pictures: step.pics ?? [] }))
    return { problem: shownProblem(problem), steps: await withOwnPictures(shownSteps(steps)) }
  },

  /** A record that was read before, with what its user has done on this phone since then. */
  continued: async ({ problem, steps }: ProblemRecord): Promise<ProblemRecord> => ({
    problem: shownProblem(await withOwnSteps(problem)),
    steps,
  }),

  /** Somebody else has handled it, and the user doesn't want to see it any more. */
  removeStored: (CheckProblemID: string) => removeProblems([{ CheckProblemID }]),

  /** Who is liable for the batch of a special inspection. */
  async InspectionBatchGetSingle(CheckBatchID: string): Promise<{ PersonLiableID?: string | null }> {
    const answer = await post<{ InspectionBatchModel: { PersonLiableID?: string | null } }>(
      'InspectionBatchGetSingle',
      { PostContent: CheckBatchID },
    )
    return answer.PostContent.InspectionBatchModel
  },

  CheckProblemTransferCheckProblem: change<Transfer>('CheckProblemTransferCheckProblem', STEP.TRANSFER),
  AssignCCheckProblem: change<Assignment>('AssignCCheckProblem', STEP.ASSIGN),
  CheckProblemUpdateCheckProblemRectificationDate: change<DeadlineChange>(
    'CheckProblemUpdateCheckProblemRectificationDate',
    STEP.CHANGE_DEADLINE,
  ),
}
