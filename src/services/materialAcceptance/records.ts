import type { Edited } from '../edits'

/** A batch of material on its way through the site: its application, its parties and how far it has come. */
export interface MaterialAcceptanceModel extends Edited {
  MaterialAcceptanceID: string
  /** The server makes it from the class and the lines. */
  AcceptanceName: string
  ProjectID: string
  ProName: string
  MaterialTypeID: string
  MaterialTypeName: string
  UsePart: string | null
  /** 1: supplied by the owner. 2: by the contractor. 3: chosen by the owner, supplied by the contractor. */
  SupplyCategoryType: number
  PlanDate: string
  /** Accounts and their names, each joined with commas. */
  CcAccountStr: string | null
  CcAccountNameStr: string | null
  /** A batch with a delivery note brings its lines along; they stay as they are. */
  DeliveryNoteID?: string | null
  CreateTime: string
  IsDeleted: boolean

  /** The firm that receives the batch, and its person. */
  ContractorsID: string
  ContractorsName: string
  RecipientID: string
  RecipientName: string
  RecipientOrgID: string
  SupervisorID: string | null
  SupervisorName: string | null
  SupervisorOrgID: string | null
  /** Who accepts for the owner. */
  ConstructionID: string | null
  ConstructionName: string | null
  ConstructionOrgID: string | null

  Status: number
  /** The owner's acceptance follows the supervisor's check. */
  IsAcceptance: boolean
  /** A laboratory test is required. */
  IsInspection: boolean
  /** Empty or 0 until the first test. */
  InspectionStatus: number | null
  /** The owner can void the batch only at 0. */
  IsPullSuccess: number | boolean | null
}

export interface MaterialAcceptanceItem {
  /** Empty until the server has the line. */
  MaterialAcceptanceItemID?: string
  MaterialName: string | null
  BrandName: string | null
  MaterialAcceptanceItemModel: string | null
  Spec: string | null
  UnitName: string | null
  /** Planned; a text where somebody has just typed it. */
  EntryNumber: number | string | null
  /** Received. */
  ReceiptNumber?: number | null
  /** Sent for a stored line that is to go. */
  IsDeleted?: boolean
}

export interface MaterialImage {
  FileUrl: string
  PhotoTypeID?: string
  PhotoTypeName?: string
  PhotoTypeExplain?: string | null
}

/** One step that somebody has taken. */
export interface MaterialTrack {
  TrackingModel: {
    MaterialAcceptanceTrackingID?: string
    MaterialAcceptanceID: string
    CreaterID?: string
    CreaterName: string
    CreateTime: string
    /** The firm of that person. */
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

/** What the entry form sends: a new application has no key and no status yet. */
export interface MaterialApplication {
  MaterialAcceptance: Partial<MaterialAcceptanceModel>
  MaterialAcceptanceItemList: MaterialAcceptanceItem[]
}

/** Who has to be known before the arrival can be confirmed. */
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

/** What every step sends. */
export interface MaterialStep {
  MaterialAcceptanceTracking: { MaterialAcceptanceID: string; Content: string }
  MaterialImagesList: MaterialImage[]
}
