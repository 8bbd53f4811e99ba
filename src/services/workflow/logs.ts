import { post } from '@/app/request'
import type { RouteLog, WorkFlow } from './records'

export type { RouteLog, WorkFlow }

export interface WorkFlowInfos {
  WorkFlow?: WorkFlow | null
  RouteLogList?: RouteLog[] | null
}

/** What the cost system did with the document. */
export interface OperateLog {
  CreaterName: string
  CreateTime: string
  Content: string | null
  LogType: number
}

export const WorkFlowGetCommonInfos = async (MainID: string) =>
  (await post<WorkFlowInfos | null>('WorkFlowGetCommonInfos', { PostContent: MainID })).PostContent

export const CostSynergyOperateLogList = async (BusiessTableID: string) =>
  (await post<OperateLog[] | null>('CostSynergyOperateLogList', { PostContent: { BusiessTableID } })).PostContent

export const UpdateWorkFlowNode =
  (PostContent: { FlowID: string; NodeID: string; AccountID: string; AccountName: string }) =>
    post('UpdateWorkFlowNode', { PostContent })
