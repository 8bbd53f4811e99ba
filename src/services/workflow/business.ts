import { paged } from '@/app/request/actions'

/** A document of any kind under approval, in the list of all that concern somebody. */
export interface ApprovalRow {
  BusinessType: number
  BusinessTableID: string
  FlowName: string
  UpdateTime: string | null
  IsOver: boolean
}

interface Wish {
  /** 1: to do. 2: done. 3: copied. */
  Type: number
  WorkDayEnum?: unknown
  Deadline?: unknown
  AccountID?: string
}

export const GetWorkFlowPage = paged<Wish, ApprovalRow>('GetWorkFlowPage', { byTotal: true })

/** What the documents are called, and where they open. */
export const businessType: Readonly<Record<number, { text: string; route: string; key: string } | undefined>> = {
  1: { text: '增减通知单', route: 'projectContactDetail', key: 'ID' },
  2: { text: '现场签证确认单', route: 'projectCompleteDetail', key: 'ID' },
  3: { text: '产值及付款申请单', route: 'outputValuePaymentDetail', key: 'OutputPaymentID' },
  4: { text: '桩基申报记录', route: 'pilingApplyDetail', key: 'ID' },
  5: { text: '合同结算', route: 'contractSettlementDetail', key: 'ID' },
  6: { text: '设计变更单', route: 'designChangesContactDetail', key: 'ID' },
  7: { text: '完工确认单', route: 'designChangesCompleteDetail', key: 'ID' },
}
