import { logFailure } from '@/app/failureLog'
import { signedInUser } from '@/app/permissions'
import { refusalOf } from '@/app/request'
import { assertSeen, type Happening, isOwn, lastByOthers, Overtaken, seenOf } from '@/sync/seen'
import { byTime, timeText } from '@/utils'
import { WorkFlowGetCommonInfos } from '.'
import type { CommonInfos, RouteLog } from './records'

export const ROUTE_STEPS: Readonly<Record<number, string | undefined>> = {
  2: '审批通过',
  3: '审批不通过',
  4: '审批驳回',
  5: '发起审批',
}

const happeningOf = ({ AccountID, AccountName, LogTime, Status, Desciption }: RouteLog): Happening => ({
  id: [AccountID, LogTime, Status].join(),
  kind: { text: ROUTE_STEPS[Status] ?? '处理' },
  CreaterID: AccountID,
  CreaterName: AccountName,
  CreateTime: LogTime,
  text: Desciption,
})

/** Those whose turn is still to come have no time. */
const happenedTo = (infos?: CommonInfos | null) =>
  (infos?.RouteLogList ?? []).filter(({ LogTime }) => timeText(LogTime)).map(happeningOf)

/**
 * Names the step on which somebody decides, and with it the content: after each change the approval begins anew. The step
 * before may be his own, since the next one can be his, too.
 */
export const seenInfos = (infos?: CommonInfos): string => byTime(happenedTo(infos)).at(-1)?.id ?? seenOf([])

/** A document that was taken back is a draft again, of which nothing is told. */
const takenBack = ({ WorkFlow, WorkFlowNodeList }: CommonInfos): Happening => ({
  id: 'taken back',
  kind: { text: '撤回单据' },
  CreaterID: WorkFlow?.CreaterID,
  CreaterName: WorkFlowNodeList?.[0]?.AccountName,
  CreateTime: '',
})

/** `isAgain`: the user's decision may have arrived without an answer, and is no news to him. */
export const assertDocumentSeen = (id: string, seen: string, isAgain = false): Promise<void> =>
  assertSeen(
    seen,
    async () => {
      const infos = await WorkFlowGetCommonInfos(id)
      const happened = happenedTo(infos)
      return happened.length || seen === seenInfos() ? happened : [takenBack(infos)]
    },
    (happened) => byTime(happened).findLast((step) => step.id === seen || !(isAgain && isOwn(step))),
  )

/** Who has sent a document back to the user, if it stands there. */
export async function returnedBy(id: string): Promise<string | undefined> {
  const infos = await WorkFlowGetCommonInfos(id)
  const last = infos.WorkFlow?.CurrentAccountID === signedInUser()?.ID && lastByOthers(happenedTo(infos))
  return last ? new Overtaken(last).message : undefined
}

/**
 * What the server refuses to somebody who decides stays in his page, where it can be put right; unless he has lost the turn
 * meanwhile, on another phone or by another hand: then he has to see how the document stands now.
 */
export async function hasLostTurn(id: string, failure: unknown): Promise<boolean> {
  const infos = refusalOf(failure) && (await WorkFlowGetCommonInfos(id).catch(logFailure))
  return Boolean(infos?.WorkFlow) && infos!.WorkFlow!.CurrentAccountID !== signedInUser()?.ID
}
