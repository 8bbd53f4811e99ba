import type { PilingAcceptanceModel } from '../pileFoundation/records'
import type { WorkFlowModel } from '../workflow/records'

/** A declaration of the piles that were accepted for a contract in a period. */
export interface PilingApplyModel {
  PilingApplyID?: string
  PilingApplyNo?: string
  ProjectID: string
  ProjectName: string
  IncContractID: string | null
  ContractName: string | null
  PartyBID: string | null
  PartyBName: string | null
  JobStartDate: string | null
  JobEndDate: string | null
  /** 1: the contract's last declaration. */
  IsLast: number
  ApplyTime: string
  Remark: string | null
  Status: number
  HeadImgUrl: string | null
  CreaterID?: string
}

/** The value of one field of a pile. A pile without fields has one row, in which the field is null. */
export interface PilingApplyDetail {
  ItemName: string
  PilingAcceptanceID: string
  ParameterExtID: string | null
  ParameterExtName: string | null
  ParameterExtValue: string | number | null
  PilingApplyDetailID: string | null
}

/** How many piles of a diameter the drawings of a contract show. */
export interface PilingApplyItem {
  PilingApplyItemID?: string | null
  /** Name of the pile type. */
  ItemName: string
  ImgCount: string | number
  IncContractID: string | null
  ContractName: string | null
  /** Id of the pile diameter. */
  ParameterExtID: string
  ParameterExtName: string
}

export interface PilingApplyBody {
  PilingApplyModel: PilingApplyModel
  PilingApplyItemList: PilingApplyItem[]
  PilingApplyDetailList: PilingApplyDetail[]
  WorkFlowModel: WorkFlowModel
}

export type DeclaredPile = PilingAcceptanceModel & { PilingApplyDetailID?: string | null }

/** A declaration with its piles, or the piles that can be declared for a contract and a period. */
export interface PilingApplyResponse {
  PilingApplyModel: (PilingApplyModel & { PilingApplyID: string }) | null
  PilingAcceptanceList: DeclaredPile[] | null
  PilingApplyDetailList: PilingApplyDetail[] | null
  PilingApplyItemList: PilingApplyItem[] | null
}

export type DeclaredPilesFilter =
  | { PilingApplyID: string; PilingAcceptanceStatus: number }
  | {
      IncContractID: string
      PilingAcceptanceStatus: number
      PilingAcceptanceUpdateTimeStart: string
      PilingAcceptanceUpdateTimeEnd: string
    }

export interface PilingApplyFilter {
  Status: number | null
  CreaterID: string | null
  ApplyTimeStart: string | null
  ApplyTimeEnd: string | null
  KeyWord: string | null
  ProjectID: string
  IsDeleted: 0
  OrderBy: string
}
