import { logFailure } from '@/app/failureLog'
import { APPROVAL_STEP, type ApprovalRouteLog, type WorkFlow, WorkFlowGetCommonInfos } from '@/services/workflow'
import { APPROVAL_STEP_TEXTS } from '@/services/workflow/happenings'
import { CostSynergyOperateLogList, type CostOperateLog } from '@/services/workflow/logs'
import { recordTimeInMs, timeText } from '@/utils'

export type ApprovalStep = Omit<ApprovalRouteLog, 'NodeID' | 'AccountID'> & Partial<ApprovalRouteLog>

const RUNNING = 1
const COST_SYSTEM = 10
const ADMINISTRATOR = 255

const STATUS_TEXTS: Record<number, string | undefined> = {
  ...APPROVAL_STEP_TEXTS,
  11: '作废',
  12: '甲方内部审核通过',
  13: '甲方内部审核审批驳回',
  14: '甲方内部价款确认',
}

const timeOf = ({ LogTime }: ApprovalStep) => recordTimeInMs(LogTime)
/** Pending steps have no time, or one in the year 1. */
const isReached = (step: ApprovalStep) => timeOf(step) > 0

const costStep = ({ CreaterName, CreateTime, Content, LogType }: CostOperateLog): ApprovalStep => ({
  AccountName: CreaterName,
  LogTime: CreateTime,
  WorkDay: 0,
  Desciption: Content,
  Status: LogType + COST_SYSTEM,
})

/** Returns the past steps sorted by time, then the pending ones in the order of the route. */
export function orderApprovalSteps(
  route: readonly ApprovalRouteLog[],
  costLogs: readonly CostOperateLog[],
): ApprovalStep[] {
  const past = [...route.filter(isReached), ...costLogs.map(costStep)].sort((one, other) => timeOf(one) - timeOf(other))
  return [...past, ...route.filter((step) => !isReached(step))]
}

/**
 * Loads the steps from two sources. If one of them fails, returns the steps of the other, with `complete` false. Throws
 * if both fail.
 */
export async function loadApprovalSteps(MainID: string) {
  const [infos, costLogs] = await Promise.allSettled([
    WorkFlowGetCommonInfos(MainID),
    CostSynergyOperateLogList(MainID),
  ])
  if (infos.status === 'rejected' && costLogs.status === 'rejected') throw infos.reason
  for (const part of [infos, costLogs]) if (part.status === 'rejected') logFailure(part.reason)
  const { WorkFlow: flow, RouteLogList } = (infos.status === 'fulfilled' && infos.value) || {}
  const route = RouteLogList ?? []
  const steps = orderApprovalSteps(route, (costLogs.status === 'fulfilled' && costLogs.value) || [])
  return { flow, route, steps, complete: infos.status === costLogs.status }
}

export const isApprovalStepPending = ({ Status }: ApprovalStep, place: number) =>
  Status < APPROVAL_STEP.APPROVED && place > 0

export const approvalStepTime = ({ LogTime }: ApprovalStep) => timeText(LogTime, 'yyyy-MM-dd hh:mm:ss')

export function approvalStepText({ Status, Desciption }: ApprovalStep, place: number): string {
  if (place === 0) return `发起审批 ${Desciption ?? ''}`.trim()
  const status = STATUS_TEXTS[Status]
  return `${status ? `${status}:` : ''}${Desciption ?? ''}`
}

/** Whether the user may replace people in a running approval: only its starter and administrators may. */
export const mayReplaceApprovers = (
  flow: WorkFlow | null | undefined,
  user: { ID: string; AccountLevelEnum?: number } | null,
) => flow?.Status === RUNNING && (flow?.CreaterID === user?.ID || Number(user?.AccountLevelEnum) === ADMINISTRATOR)
