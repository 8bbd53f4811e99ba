import { pagedAction } from '@/app/request/actions'

/** A document in the user's list of approvals. `BusinessType` is its kind, see `businessType`. */
export interface ApprovalRow {
  BusinessType: number
  BusinessTableID: string
  FlowName: string
  UpdateTime: string | null
  IsOver: boolean
}

interface Wish {
  /** 1: documents that wait for the user. 2: documents that he has handled. 3: copies for him. */
  Type: number
  WorkDayEnum?: unknown
  Deadline?: unknown
  AccountID?: string
}

export const GetWorkFlowPage = pagedAction<Wish, ApprovalRow>('GetWorkFlowPage', { byTotal: true })

/** Name and detail page of each kind of document. `key` is the page's parameter for the id. */
export const businessType: Readonly<Record<number, { text: string; route: string; key: string } | undefined>> = {
  1: { text: '增减通知单', route: 'projectContactDetail', key: 'ID' },
  2: { text: '现场签证确认单', route: 'projectCompleteDetail', key: 'ID' },
  3: { text: '产值及付款申请单', route: 'outputValuePaymentDetail', key: 'OutputPaymentID' },
  4: { text: '桩基申报记录', route: 'pilingApplyDetail', key: 'ID' },
  5: { text: '合同结算', route: 'contractSettlementDetail', key: 'ID' },
  6: { text: '设计变更单', route: 'designChangesContactDetail', key: 'ID' },
  7: { text: '完工确认单', route: 'designChangesCompleteDetail', key: 'ID' },
}
