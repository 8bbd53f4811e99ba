import type { CommonInfos, CopiedAccount, FlowImage, FlowNode, RouteLog } from '../../../src/services/workflow/records'
import type { OperateLog } from '../../../src/services/workflow/logs'
import { readTime, startOfDay } from '../../times'
import { parameters } from '../../dictionaries/records'
import type { Store } from '../../store/store'
import { defineTable } from '../../store/table'
import { fileItems } from '../attachments'
import { kindOf } from './kinds'

export const FlowStatus = { draft: 0, running: 1, ended: 2 } as const
export const StepStatus = { later: 0, open: 1, approved: 2, refused: 3, sentBack: 4, started: 5 } as const
const notYet = '0001/01/01 00:00:00'

export type StoredNode = FlowNode & { NodeID: string; OrgName: string }

/** The approval of a document. */
export interface Flow {
  FlowID: string
  BusinessTableID: string
  BusinessType: number
  Status: number
  CreaterID: string
  /** Whose turn it is; empty when it is nobody's. */
  CurrentAccountID: string
  /** The place of the turn on the route; behind its end it is the owner's office's. */
  place: number
  /** Since when. */
  since: string
  UpdateTime: string
  nodes: StoredNode[]
  /** What was done, in all rounds. */
  log: RouteLog[]
  /** Who gets a copy. */
  copied: (CopiedAccount & { ID: string })[]
  images: (FlowImage & { ID: string })[]
}

export interface StoredOperateLog extends OperateLog {
  ID: string
  BusiessTableID: string
}

/** Whoever sees a document sees its approval, and so does everybody who has a part in that. */
export const flows = defineTable<Flow>(
  'approval',
  'FlowID',
  ({ BusinessType, BusinessTableID, nodes, copied }, { accountID, sees }) =>
    [...nodes, ...copied].some(({ AccountID }) => AccountID === accountID) ||
    sees(kindOf(BusinessType).table, BusinessTableID),
)
export const operateLogs = defineTable<StoredOperateLog>('operateLog', 'ID', 'server')

export const flowOf = (store: Store, BusinessTableID: string) => store.table(flows).where({ BusinessTableID })[0]

const DAY = 24 * 60 * 60 * 1000
const WORKING_DAYS = 2

interface Limit {
  /** In days. */
  Deadline?: unknown
  WorkDayEnum?: unknown
}

/** How long a turn may last, as the server's settings say. */
export function limitOf(store: Store): Limit {
  const valueOf = (ParameterID: string) => store.table(parameters).get(ParameterID)?.Value
  return {
    Deadline: valueOf('bfdf975b-9529-4f2e-9e1b-7aa3ee415802'),
    WorkDayEnum: valueOf('ea3d7858-bd6c-4598-822c-11e23d51b68e'),
  }
}

/** The whole days by which a turn that began then is over time now. */
export function daysOver(since: string, { Deadline, WorkDayEnum }: Limit, now = Date.now()): number {
  const begun = readTime(since)
  const days = Number(Deadline)
  if (begun === null || !(days > 0)) return 0
  if (Number(WorkDayEnum) !== WORKING_DAYS) return Math.max(0, Math.ceil((now - begun) / DAY - days))
  let passed = 0
  for (let day = startOfDay(begun, { days: 1 }); day <= now; day += DAY) {
    // Days are Chinese, so noon there names the day of the week anywhere.
    const weekday = new Date(day + DAY / 2).getUTCDay()
    if (weekday !== 0 && weekday !== 6) passed++
  }
  return Math.max(0, passed - days)
}

export const isOverdue = ({ Status, since }: Flow, limit: Limit) =>
  Status === FlowStatus.running && daysOver(since, limit) > 0

/** Those whose turn is still to come, after all that was done. */
function routeLog({ nodes, place, log, Status }: Flow): RouteLog[] {
  if (Status !== FlowStatus.running) return log
  const open = nodes.slice(Math.max(place, 1)).map(({ NodeID, AccountID, AccountName, OrgName }, index) => ({
    NodeID,
    AccountID,
    AccountName,
    OrgName,
    LogTime: notYet,
    WorkDay: 0,
    Desciption: '',
    Status: index || place === 0 ? StepStatus.later : StepStatus.open,
  }))
  return [...log, ...open]
}

/** What all documents under approval have in common. */
export function commonInfos(store: Store, BusinessTableID: string): CommonInfos {
  const flow = flowOf(store, BusinessTableID)
  if (!flow) {
    return {
      WorkFlow: null,
      WorkFlowNodeList: [],
      WorkFlowAccountList: [],
      RouteLogList: [],
      ImageList: [],
      FileItemList: [],
    }
  }
  const { FlowID, Status, CreaterID, CurrentAccountID } = flow
  return {
    WorkFlow: { FlowID, Status, CreaterID, CurrentAccountID },
    WorkFlowNodeList: flow.nodes,
    WorkFlowAccountList: flow.copied,
    RouteLogList: routeLog(flow),
    ImageList: flow.images,
    FileItemList: store.table(fileItems).where({ BusinessTableID }),
  }
}
