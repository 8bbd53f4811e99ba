import { assertSeen, type Happening, seenOf } from '@/sync/seen'
import { timeText } from '@/utils'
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

/** Names the content on which somebody decides: after each change its approval begins anew, or goes on with another step. */
export const seenInfos = (infos?: CommonInfos): string => seenOf(happenedTo(infos))

export const assertDocumentSeen = (id: string, seen: string): Promise<void> =>
  assertSeen(seen, async () => happenedTo(await WorkFlowGetCommonInfos(id)))
