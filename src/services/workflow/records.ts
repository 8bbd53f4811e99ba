import type { FileItem } from '../attachments'

/** One person on the approval route of a document. The first one is the author. */
export interface ApprovalFlowNode {
  NodeID?: string
  FlowID?: string
  AccountID: string
  AccountName: string
  /** Role of the person, if the server's settings define roles. */
  ParameterExtID?: string | null
  ParameterExtName?: string | null
  /** JSON text such as "[2]": the kinds of organisations whose people can fill the role. */
  Value?: string | null
  /** 1: removed. */
  IsDeleted?: number | null
}

/** A user who gets a copy of the document. */
export interface CopiedAccount {
  ID?: string
  AccountID: string
  AccountName: string
  Number?: number
  IsDeleted?: number | null
}

export interface ApprovalImage {
  ID?: string | null
  FileUrl: string
  Label?: string | null
  Number?: number
  IsDeleted?: number | null
}

/** The approval part of a form's request. Stored entries that the user has removed are sent with `IsDeleted` 1. */
export interface WorkFlowModel {
  WorkFlowNodeList: ApprovalFlowNode[]
  RtAccountList: CopiedAccount[]
  ImageList: ApprovalImage[]
  FileItemList: FileItem[]
}

/** The step of one person on the approval route, taken or still to come. */
export interface ApprovalRouteLog {
  NodeID: string
  AccountID: string
  AccountName: string
  OrgName?: string | null
  LogTime: string
  /** Days by which the step was late. */
  WorkDay: number
  /** The person's opinion. */
  Desciption: string | null
  Status: number
}

export interface WorkFlow {
  FlowID: string
  /** 1: running. */
  Status: number
  CreaterID: string
  /** The user whose turn it is. */
  CurrentAccountID?: string
}

/** The approval data of a document. It has the same form for all kinds of documents. */
export interface CommonInfos {
  WorkFlow?: WorkFlow | null
  WorkFlowNodeList?: (ApprovalFlowNode & { NodeID: string })[] | null
  WorkFlowAccountList?: CopiedAccount[] | null
  RouteLogList?: ApprovalRouteLog[] | null
  ImageList?: ApprovalImage[] | null
  FileItemList?: FileItem[] | null
}

/** One part of a document's sum, by tax category. */
export interface TaxLine {
  TaxDetailID?: string
  TaxCategoryName: string
  /** A fraction: 0.09 for 9 %. */
  TaxRate: number
  /** Amount with tax; `AssessAmount` is the amount without it. */
  AssessAmountTax: string | number
  AssessAmount: string | number
  Type?: number
  IsDeleted?: number | null
}

export type TaxCategory = Pick<TaxLine, 'TaxCategoryName' | 'TaxRate'>

/** `Status` of a step on the approval route. A decision is sent with the status that its step gets. */
export const APPROVAL_STEP = { LATER: 0, OPEN: 1, APPROVED: 2, REJECTED: 3, SENT_BACK: 4, STARTED: 5 } as const

export const APPROVAL_DOCUMENT_STATUS = {
  DRAFT: 1,
  ON_SITE: 2,
  OFFICE: 3,
  APPROVED: 4,
  REJECTED: 5,
  VOID: 255,
} as const
