import { logFailure } from '@/app/failureLog'
import { signedInUser } from '@/app/permissions'
import { refusalOf } from '@/app/request'
import {
  assertStepNotLate,
  findOvertakingEvent,
  type RecordEvent,
  lastEventByOthers,
  ChangedByOthersError,
  lastSeenEventId,
} from '@/sync/seen'
import { sortedByCreateTime, timeText } from '@/utils'
import { WorkFlowGetCommonInfos } from '.'
import { APPROVAL_STEP, type CommonInfos, type ApprovalRouteLog } from './records'

export const APPROVAL_STEP_TEXTS: Readonly<Record<number, string | undefined>> = {
  [APPROVAL_STEP.APPROVED]: '审批通过',
  [APPROVAL_STEP.REJECTED]: '审批不通过',
  [APPROVAL_STEP.SENT_BACK]: '审批驳回',
  [APPROVAL_STEP.STARTED]: '发起审批',
}

const eventOf = ({ AccountID, AccountName, LogTime, Status, Desciption }: ApprovalRouteLog): RecordEvent => ({
  id: [AccountID, LogTime, Status].join(),
  kind: { text: APPROVAL_STEP_TEXTS[Status] ?? '处理' },
  CreaterID: AccountID,
  CreaterName: AccountName,
  CreateTime: LogTime,
  text: Desciption,
})

/** Leaves out people whose turn is still to come: their entries have no time. */
const eventsIn = (infos?: CommonInfos | null) =>
  (infos?.RouteLogList ?? []).filter(({ LogTime }) => timeText(LogTime)).map(eventOf)

export const lastDocumentEventId = (infos?: CommonInfos): string => lastSeenEventId(eventsIn(infos))

/** The event of taking a document back. The server reports no steps then, since the document is a draft again. */
const takenBack = ({ WorkFlow, WorkFlowNodeList }: CommonInfos): RecordEvent => ({
  id: 'taken back',
  kind: { text: '撤回单据' },
  CreaterID: WorkFlow?.CreaterID,
  CreaterName: WorkFlowNodeList?.[0]?.AccountName,
  CreateTime: '',
})

/** Returns the document's last step if it is newer than `seen`, even if it is the user's own: he may have two turns. */
const findNewStep: typeof findOvertakingEvent = ({ happened }, seen) => {
  const last = sortedByCreateTime(happened).at(-1)
  return last?.id === seen ? undefined : last
}

/**
 * Throws if the document has a newer step than `seen`, or was taken back. With `isAgain`, a new step of the user is an
 * earlier attempt whose response was lost, and the decision can be sent again.
 */
export const assertNoNewDocumentEvents = (id: string, seen: string, isAgain = false): Promise<void> =>
  assertStepNotLate(
    seen,
    async () => {
      const infos = await WorkFlowGetCommonInfos(id)
      const happened = eventsIn(infos)
      return { happened: happened.length || seen === lastDocumentEventId() ? happened : [takenBack(infos)] }
    },
    isAgain ? findOvertakingEvent : findNewStep,
  )

/** If it is the user's turn, returns a text with the last step of another user and its time; otherwise undefined. */
export async function describeLastStepIfUsersTurn(id: string): Promise<string | undefined> {
  const infos = await WorkFlowGetCommonInfos(id)
  const last = infos.WorkFlow?.CurrentAccountID === signedInUser()?.ID && lastEventByOthers(eventsIn(infos))
  return last ? new ChangedByOthersError(last).message : undefined
}

/**
 * True if the server has refused a request (`failure`) and it is no longer the user's turn, so that the page must
 * reload the document.
 */
export async function hasLostApprovalTurn(id: string, failure: unknown): Promise<boolean> {
  const infos = refusalOf(failure) && (await WorkFlowGetCommonInfos(id).catch(logFailure))
  return Boolean(infos?.WorkFlow) && infos!.WorkFlow!.CurrentAccountID !== signedInUser()?.ID
}
