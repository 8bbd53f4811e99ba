import { post } from '@/app/request'

/** An entry in the cost system's log of a document. */
export interface CostOperateLog {
  CreaterName: string
  CreateTime: string
  Content: string | null
  LogType: number
}

export const CostSynergyOperateLogList = async (BusiessTableID: string) =>
  (await post<CostOperateLog[] | null>('CostSynergyOperateLogList', { PostContent: { BusiessTableID } })).PostContent

export const UpdateWorkFlowNode = (PostContent: {
  FlowID: string
  NodeID: string
  AccountID: string
  AccountName: string
}) => post('UpdateWorkFlowNode', { PostContent })
