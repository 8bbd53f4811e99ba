import { ApplicationEx } from '@/app/objectStorage'
import { post } from '@/app/request'
import type { EndpointKey } from '@/config/requestUrl'
import { NativeUtil } from '@/native'
import { findPictureCopies } from '@/native/photos/imageCache'
import { noteAcceptedRecordChanges } from '@/sync/changedHere'
import { sendRecordExclusively } from '@/sync/queue'
import { assertStepNotLate, TICKED_IN_LIST } from '@/sync/seen'
import { withStatusAfterWaitingSteps } from '@/sync/tracking'
import { sortedByCreateTime, dayText, logAndReturn, timeText } from '@/utils'
import { UNFINISHED_PROBLEM_STATUSES, PROBLEM_STEP, type ProblemStepKind } from './actions'
import {
  withNumericStatusAndType,
  refreshStoredProblem,
  removeStoredProblems,
  storedProblem,
  storedProblemSteps,
} from './copies'
import { type ProblemRecordResponse, readProblemBeforeStep } from './happenings'
import { readPlanMarks, problemPlaceInRecord } from './places'
import { problemTrackingPlan } from './plan'
import type { CheckProblemModel, PlanMark, ProblemTrackingModel } from './records'

export interface ShownProblem extends CheckProblemModel {
  positionText: string
  IsMark: PlanMark[]
  /** "yyyy-MM-dd" */
  RectificationDateText: string
}

export interface ShownProblemStep extends ProblemTrackingModel {
  imgs: {
    thumb: string
    FileUrl: string
    /** The picture's address as it stands in the record. */
    address: string
  }[]
}

/** A problem with all its steps, the oldest first. */
export interface ProblemRecord {
  problem: ShownProblem
  steps: ShownProblemStep[]
}

function shownProblem(problem: CheckProblemModel): ShownProblem {
  const RectificationDateText = dayText(problem.RectificationDate)
  return {
    ...problem,
    positionText: problemPlaceInRecord(problem),
    IsMark: readPlanMarks(problem),
    RectificationDateText,
  }
}

function shownSteps(steps: readonly { step: ProblemTrackingModel; pictures: readonly string[] }[]): ShownProblemStep[] {
  return sortedByCreateTime(steps.map(({ step, pictures }) => ({ ...step, pictures }))).map(
    ({ pictures, ...step }) => ({
      ...step,
      CreateTime: timeText(step.CreateTime, 'yyyy-MM-dd hh:mm:ss'),
      imgs: pictures.map((address) => {
        const FileUrl = ApplicationEx.fillSourceHost(address)
        return { thumb: ApplicationEx.getPublicThumbnail(FileUrl), FileUrl, address }
      }),
    }),
  )
}

/**
 * Shows pictures from the phone if it has copies of them. Looks up all pictures at once: a long record has hundreds.
 */
async function withStoredPictures(steps: ShownProblemStep[]): Promise<ShownProblemStep[]> {
  const pictures = steps.flatMap(({ imgs }) => imgs)
  const copies = await findPictureCopies(pictures.map(({ address }) => address))
  for (const picture of pictures) {
    const copy = copies.get(picture.address)
    if (!copy) continue
    picture.thumb = NativeUtil.transformUriToPlusLocal(copy.thumbnail || copy.path)
    picture.FileUrl = NativeUtil.transformUriToPlusLocal(copy.path)
  }
  return steps
}

/** Gives an unfinished problem the status that it will have once the user's waiting steps are sent. */
async function withOwnSteps(problem: CheckProblemModel): Promise<CheckProblemModel> {
  return UNFINISHED_PROBLEM_STATUSES.includes(problem.Status)
    ? (await withStatusAfterWaitingSteps(problemTrackingPlan, [problem]))[0]!
    : problem
}

async function askServer(CheckProblemID: string): Promise<ProblemRecordResponse> {
  const { PostContent } = await post<ProblemRecordResponse>('GetSingleCheckProblem', { PostContent: CheckProblemID })
  return { ...PostContent, CheckProblemModel: withNumericStatusAndType(PostContent.CheckProblemModel) }
}

const recordOf = ({ CheckProblemModel, ProblemTrackingList }: ProblemRecordResponse): ProblemRecord => ({
  problem: shownProblem(CheckProblemModel),
  steps: shownSteps(
    (ProblemTrackingList ?? []).map(({ ProblemTrackingModel, ProblemTrackingImgList }) => ({
      step: ProblemTrackingModel,
      pictures: (ProblemTrackingImgList ?? []).map(({ FileUrl }) => FileUrl),
    })),
  ),
})

/**
 * Fields of a transfer, an assignment and a new deadline. By `saveLocalTime` the server recognises a repeated request.
 */
interface Change {
  saveLocalTime: string
  /** The id of the last event that the author had seen. Not sent to the server. */
  seen?: string
}

export interface ProblemTransfer extends Change {
  CheckProblemID: string
  ContractorsID: string
  ContractorsName: string
  RectificationID: string
  RectificationName: string
  RectificationOrgID: string
  /** Why the problem is transferred. */
  Content: string
}

export interface ProblemAssignment extends Change, Omit<ProblemTransfer, 'CheckProblemID' | 'Content'> {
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
  /** The ids of problems that are assigned together. */
  CheckProblemIDList?: string[]
}

const change =
  <Content extends Change>(key: EndpointKey, kind: ProblemStepKind) =>
  ({ saveLocalTime, seen, ...content }: Content) =>
    sendRecordExclusively({ saveLocalTime }, async (send) => {
      const { CheckProblemID, CheckProblemIDList: ids = [CheckProblemID!] }: Subject = content
      await Promise.all(ids.map((id) => assertStepNotLate(seen, () => readProblemBeforeStep(id, kind))))
      const answer = await send(key, content)
      noteAcceptedRecordChanges(...ids)
      return answer
    })

const assign = change<ProblemAssignment>('AssignCCheckProblem', PROBLEM_STEP.ASSIGN)

export const ProblemRecordService = {
  /** Reads the record from the server, and ignores what the phone has stored. */
  readServerRecord: async (CheckProblemID: string) => recordOf(await askServer(CheckProblemID)),

  /**
   * Reads the record from the server and updates the phone's copy. The returned status already counts the user's steps
   * that wait to be sent.
   */
  async GetSingleCheckProblem(CheckProblemID: string): Promise<ProblemRecord> {
    const answer = await askServer(CheckProblemID)
    await refreshStoredProblem(answer).catch(logAndReturn('refreshCopy'))
    return recordOf({ ...answer, CheckProblemModel: await withOwnSteps(answer.CheckProblemModel) })
  },

  /** Reads the record from the phone; null when it isn't there. */
  async readStoredRecord(CheckProblemID: string): Promise<ProblemRecord | null> {
    const problem = await storedProblem(CheckProblemID)
    if (!problem) return null
    const steps = (await storedProblemSteps(CheckProblemID)).map((step) => ({ step, pictures: step.pics ?? [] }))
    return { problem: shownProblem(problem), steps: await withStoredPictures(shownSteps(steps)) }
  },

  /** Returns the record with the status that it will have once the user's waiting steps are sent. */
  withPresentStatus: async ({ problem, steps }: ProblemRecord): Promise<ProblemRecord> => ({
    problem: shownProblem(await withOwnSteps(problem)),
    steps,
  }),

  deleteStoredRecord: (CheckProblemID: string) => removeStoredProblems([{ CheckProblemID }]),

  /** Reads who is liable for a special inspection. */
  async InspectionBatchGetSingle(CheckBatchID: string): Promise<{ PersonLiableID?: string | null }> {
    const answer = await post<{ InspectionBatchModel: { PersonLiableID?: string | null } }>(
      'InspectionBatchGetSingle',
      { PostContent: CheckBatchID },
    )
    return answer.PostContent.InspectionBatchModel
  },

  CheckProblemTransferCheckProblem: change<ProblemTransfer>('CheckProblemTransferCheckProblem', PROBLEM_STEP.TRANSFER),
  AssignCCheckProblem: (assignment: ProblemAssignment) =>
    assign({ ...assignment, seen: assignment.seen || TICKED_IN_LIST }),
  CheckProblemUpdateCheckProblemRectificationDate: change<DeadlineChange>(
    'CheckProblemUpdateCheckProblemRectificationDate',
    PROBLEM_STEP.CHANGE_DEADLINE,
  ),
}
