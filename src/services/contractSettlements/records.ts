import type { TaxLine, WorkFlowModel } from '../workflow/records'

/** The contractor's application to settle one contract. */
export interface ContractSettlement {
  ContractSettlementID?: string
  IncContractID: string | null
  ContractName: string | null
  PartyBOrgID: string | null
  PartyBName: string | null
  SettlementTypeID: string | null
  SettlementTypeName: string | null
  DeclaredAmount: string | number | null
  /** Sum of the progress payments that are due so far. */
  ProgressAmount: string | number | null
  /** Provisional sum that was already sent. Only the server sets it. */
  ProvisionalAmount?: number | null
  DeclareTime: string | null
  SettlementScope: string | null
  DeclareExplain: string | null
  workFlowAccountNameIds: string
  workFlowAccountNameStr: string
  ImgUrl: string | null
  Status?: number
  ProID: string | null
  ProName: string | null
  ProOrgID: string | null
  CreaterID?: string
  /** True if the approval is late. */
  IsOver?: boolean
}

export interface SettlementBody {
  ContractSettlementModel: ContractSettlement
  TaxDetailList: TaxLine[]
  WorkFlowModel: WorkFlowModel
}

export interface SettlementModel {
  ContractSettlementModel: ContractSettlement
  ContractSettlementID: string
  TaxDetailList: TaxLine[] | null
}

export interface SettlementFilter {
  OrgType?: number
  ProID?: string
  KeyWord?: string
  SettlementTypeID?: string
  DeclareTimeStart?: string
  DeclareTimeEnd?: string
  Status?: string
  Deadline?: unknown
  WorkDayEnum?: unknown
}
