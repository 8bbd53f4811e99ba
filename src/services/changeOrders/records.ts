import type { CommonInfos, TaxLine, WorkFlowModel } from '../workflow/records'

export const SITE_VISA = 1
export const DESIGN_CHANGE = 2
export type ChangeType = typeof SITE_VISA | typeof DESIGN_CHANGE

/**
 * A change on site, announced before the work begins. Fields with several contracts, majors or people join them with
 * commas.
 */
export interface ChangeNotice {
  EngineeringContactID?: string
  IncContractID: string | null
  ContractName: string | null
  PartyBID: string | null
  PartyBName: string | null
  ChangeNo?: string
  ChangeName: string | null
  ChangeCategoryID: string | null
  ChangeCategoryName: string | null
  ChangeReasonsID: string | null
  ChangeReasons: string | null
  RelatedMajorsID: string | null
  RelatedMajors: string | null
  ProposedStageID: string | null
  ProposedStage: string | null
  DeclaredAmount: string | number | null
  ChangeType: ChangeType
  IsNeedCompleteConfirm: number
  IsPurchase?: number
  SealStatus?: number
  DeclarationTime: string | null
  PlanStartDate?: string | null
  PlanCompleteDate: string | null
  PositionDesciption: string | null
  ChangeContent: string | null
  DetaileReasons: string | null
  workFlowAccountNameIds: string
  workFlowAccountNameStr: string
  ImgUrl?: string | null
  ProID: string | null
  ProName: string | null
  ProOrgID: string | null
  Status?: number
  CreaterID?: string
  CreateTime?: string
}

export interface NoticeContract {
  IncContractID: string
  ContractName: string
  PartyBName: string
}

export interface ChangeNoticeModel {
  Contact: ChangeNotice & { EngineeringContactID: string }
  /** `NO_ID` if the notice has no completion yet. */
  EngineeringCompleteID: string
  TaxDetailList: TaxLine[] | null
  CommonInfos: CommonInfos | null
  DeductItemList?: object[] | null
  IncContractList: NoticeContract[] | null
}

export interface ChangeNoticeRequest {
  EngineeringContactModel: ChangeNotice
  TaxDetailList: TaxLine[]
  WorkFlowModel: WorkFlowModel
}

/** The owner's instruction to the firm of one contract. */
export interface OwnerInstruction {
  EngineeringContact_SynergyCommandID?: string
  EngineeringContactID: string
  IncContractID: string
  ContractName: string
  PartyBName: string
  Content: string | null
}

/** The order to carry out an approved notice, for the firm of one contract. */
export interface SynergyCommand {
  SynergyCommandID: string
  SynergyCommandName: string
  SynergyCommandNo: string
  EngineeringContactID: string
  ProjectName: string
  IncContractID: string
  ContractName: string
  ConstructionUnit: string
  SupervisorUnit: string
  Operator: string
  CreateTime: string
  DownTime: string
  Content: string
  /** 1: not issued. 2: issued. */
  Status: number
  /** 0 once a completion of the order was submitted. */
  IsSubmitComplete: number
  PartyBID: string
  PartyBName: string
}

/** One item of work in the bill of a completion. */
export interface CompletionBillLine {
  EngineeringCompleteItemID?: string
  Content: string | null
  UnitName: string | null
  EntryNumber: string | number | null
  UnitPrice: string | number | null
  CombinedPrice: number
  /** The quantity that the owner has verified on site. */
  ReceiptNumber: string | number | null
  ReceiptContent: string | null
  IsDeleted?: number
}

/** The contractor's report that the work of a notice is done. */
export interface ChangeCompletion {
  EngineeringCompleteID?: string
  EngineeringContactID: string | null
  ChangeName: string | null
  CompleteNo?: string
  SynergyCommandID: string | null
  SynergyCommandName: string | null
  PartyBOrgID: string | null
  PartyBName: string | null
  ChangeType: ChangeType
  DeclaredAmount: string | number | null
  ConfirmAmount?: number | null
  ChangeDesciption: string | null
  CompleteDescribe: string | null
  CreaterName: string
  DeclarationTime: string | null
  ConstructionStartTime: string | null
  ConstructionEndTime: string | null
  workFlowAccountNameIds: string
  workFlowAccountNameStr: string
  IsProduceCost?: number
  SealStatus?: number
  ProID: string | null
  ProName: string | null
  ProOrgID: string | null
  ImgUrl?: string | null
  Status?: number
  CreaterID?: string
}

export interface ChangeCompletionModel {
  CompleteModel: ChangeCompletion & { EngineeringCompleteID: string }
  ChangeName: string
  ItemList: CompletionBillLine[] | null
  IncContractList: NoticeContract[] | null
  CommonInfos: CommonInfos | null
}

export interface ChangeCompletionRequest {
  CompleteModel: ChangeCompletion
  SynergyCommandID?: string | null
  CompleteItemList: CompletionBillLine[]
  WorkFlowModel: Partial<WorkFlowModel>
}

/** A notice or a completion in a list. */
export interface ChangeOrderRow {
  EngineeringContactID: string
  EngineeringCompleteID?: string
  Status: number
  CreaterID: string
  DeclarationTime: string
  ImgUrl: string | null
  IsOver: boolean
  ChangeName: string
  ContractName: string
}

/** Values of `SynergyCommand.Status`. */
export const SYNERGY_COMMAND_STATUS = { NOT_ISSUED: 1, ISSUED: 2 } as const
