import { post } from '@/app/request'

/** What somebody on the route did, or has still to do. */
export interface RouteLog {
  NodeID: string
  AccountID: string
  AccountName: string
  OrgName?: string | null
  LogTime: string
  /** Days over time. */
  WorkDay: number
  /** The opinion. */
  Desciption: string | null
  Status: number
}

export interface WorkFlow {
  FlowID: string
  /** 1: running. */
  Status: number
  CreaterID: string
}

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
