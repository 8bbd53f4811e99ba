/*
 * Holds approval flows with their steps and log, and lets one person in a running flow be
 * exchanged for another. `replacePerson` first goes through its refusals and writes once at the
 * end, so a refused call leaves the flow as it was. The list of steps and `CurrentAccountID` have
 * to change together, since both name the person who decides.
 */
import type { OperateLog, RouteLog } from '../../src/components/scheduleList/service'
import { refuse, type SignedCall } from '../action'
import { accounts, memberships, organisations } from '../company/records'
import { defineTable } from '../store/table'

export const FlowStatus = { running: 1, ended: 2 } as const
/**
 * Each value above `open` means that a step is no longer open; `replacePerson` relies on this
 * order when it compares with `>`.
 */
export const StepStatus = { open: 1, approved: 2, refused: 3, sentBack: 4, started: 5 } as const
export const notYet = '0001/01/01 00:00:00'

/** The approval of a document: who started it, and who has a say in it. */
export interface Flow {
  FlowID: string
  BusinessTableID: string
  Status: number
  CreaterID: string
  /** Whose turn it is. */
  CurrentAccountID: string
  RouteLogList: RouteLog[]
  /** Who gets a copy. */
  WorkFlowAccountList: { ID: string; AccountID: string; AccountName: string }[]
  ImageList: { ID: string; FileUrl: string; Label: string }[]
}

export interface StoredOperateLog extends OperateLog {
  ID: string
  BusiessTableID: string
}

export const flows = defineTable<Flow>('flow', 'FlowID', (row, viewer) => viewer.knows(row.CreaterID))
export const operateLogs = defineTable<StoredOperateLog>('operateLog', 'ID', 'server')

interface Replacement {
  FlowID: string
  NodeID: string
  AccountID: string
}

/** Whoever started a running approval may put others in the place of people who haven't decided yet. */
export function replacePerson({ content, store, asker }: SignedCall<Replacement>) {
  const { FlowID, NodeID, AccountID } = content
  const flow = store.table(flows).get(FlowID) ?? refuse('审批流程不存在')
  if (flow.Status !== FlowStatus.running) refuse('审批已结束')
  // An account of level 255 passes even if it did not start the flow.
  if (flow.CreaterID !== asker.account.ID && asker.account.AccountLevelEnum !== 255) refuse('只有发起人可以更换责任人')
  // This also refuses to replace a person by himself.
  if (flow.RouteLogList.some(step => step.AccountID === AccountID)) refuse('此人已在审批流程中')
  const replaced = flow.RouteLogList.find(step => step.NodeID === NodeID) ?? refuse('审批节点不存在')
  if (replaced.Status > StepStatus.open) refuse('此节点已审批')
  const person = store.table(accounts).get(AccountID) ?? refuse('人员不存在')
  // The new person needs a membership under the asker's top organisation. If there are several,
  // the first one gives the step its `OrgName`.
  const [place] = store.table(memberships).where({ AccountID, TopOrgID: asker.organisation.TopOrgID })
  if (!place) refuse('人员不存在')
  const OrgName = store.table(organisations).get(place.OrgID)?.name
  // If it was the replaced person's turn, the turn passes to the new one. Otherwise the flow would
  // keep waiting for the old account.
  const CurrentAccountID = flow.CurrentAccountID === replaced.AccountID ? AccountID : flow.CurrentAccountID
  store.table(flows).update(FlowID, {
    CurrentAccountID,
    RouteLogList: flow.RouteLogList.map(step =>
      step === replaced ? { ...step, AccountID, AccountName: person.UserName, OrgName } : step),
  })
}
