import type { LastEditFields } from '../edits'

/** A batch of material that is delivered to a site: its application, its parties and its status. */
export interface MaterialAcceptanceModel extends LastEditFields {
  MaterialAcceptanceID: string
  /** Created by the server from the material type and the lines. */
  AcceptanceName: string
  ProjectID: string
  ProName: string
  MaterialTypeID: string
  MaterialTypeName: string
  UsePart: string | null
  /** 1: supplied by the owner. 2: by the contractor. 3: chosen by the owner, supplied by the contractor. */
  SupplyCategoryType: number
  PlanDate: string
  /** Ids of the accounts that get a copy, joined with commas; `CcAccountNameStr` has their names. */
  CcAccountStr: string | null
  CcAccountNameStr: string | null
  /** The lines of a batch with a delivery note come from the note and can't be edited. */
  DeliveryNoteID?: string | null
  CreateTime: string
  IsDeleted: boolean

  /** The firm that receives the batch; `RecipientID` is the person responsible there. */
  ContractorsID: string
  ContractorsName: string
  RecipientID: string
  RecipientName: string
  RecipientOrgID: string
  SupervisorID: string | null
  SupervisorName: string | null
  SupervisorOrgID: string | null
  /** The person who accepts the batch for the owner. */
  ConstructionID: string | null
  ConstructionName: string | null
  ConstructionOrgID: string | null

  Status: number
  /** True if the owner must accept the batch after the supervisor's check. */
  IsAcceptance: boolean
  /** True if a laboratory test is required. */
  IsInspection: boolean
  /** Status of the laboratory test; null or 0 before the first one. */
  InspectionStatus: number | null
  /** The owner can void the batch only while this is 0 or false. */
  IsPullSuccess: number | boolean | null
}

export interface MaterialAcceptanceItem {
  /** Absent until the server has stored the line. */
  MaterialAcceptanceItemID?: string
  MaterialName: string | null
  BrandName: string | null
  MaterialAcceptanceItemModel: string | null
  Spec: string | null
  UnitName: string | null
  /** Planned quantity; a text after the user has edited it. */
  EntryNumber: number | string | null
  /** Received quantity; a text while the user types, and "" once he has emptied the field. */
  ReceiptNumber?: number | string | null
  /** True tells the server to delete a stored line. */
  IsDeleted?: boolean
}

export interface MaterialImage {
  FileUrl: string
  PhotoTypeID?: string
  PhotoTypeName?: string
  PhotoTypeExplain?: string | null
}

/** One step in the history of a batch. */
export interface MaterialTrack {
  TrackingModel: {
    MaterialAcceptanceID: string
    CreaterID?: string
    CreaterName: string
    CreateTime: string
    /** Firm of the person who took the step. */
    CompanyLevelOrgName: string | null
    MaterialAcceptanceType: number
    Content: string | null
  }
  ImageList: MaterialImage[] | null
}

export interface MaterialAcceptanceRecord {
  MaterialAcceptanceModel: MaterialAcceptanceModel
  ItemList: MaterialAcceptanceItem[]
  TrackList: MaterialTrack[]
}

/** The request of the application form. A new application has no id and no status yet. */
export interface MaterialApplication {
  MaterialAcceptance: Partial<MaterialAcceptanceModel>
  MaterialAcceptanceItemList: MaterialAcceptanceItem[]
}

/** The supervisor, and the person who accepts for the owner. The arrival can be confirmed only when both are known. */
export type AcceptancePersons = Pick<
  MaterialAcceptanceModel,
  | 'MaterialAcceptanceID'
  | 'SupervisorID'
  | 'SupervisorName'
  | 'SupervisorOrgID'
  | 'ConstructionID'
  | 'ConstructionName'
  | 'ConstructionOrgID'
>

/** Request fields of the steps that a user takes with a text and photos. */
export interface MaterialStepContent {
  MaterialAcceptanceTracking: { MaterialAcceptanceID: string; Content: string }
  MaterialImagesList: MaterialImage[]
}
