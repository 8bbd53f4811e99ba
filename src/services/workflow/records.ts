import type { FileItem } from '../attachments'

/** One person on the route of a document; the first is whoever started it. */
export interface FlowNode {
  NodeID?: string
  FlowID?: string
  AccountID: string
  AccountName: string
  /** The role that the person fills, where the server's settings name the roles. */
  ParameterExtID?: string | null
  ParameterExtName?: string | null
  /** Text of a list: the kinds of organisation among whose people the role is filled. */
  Value?: string | null
  /** 1: removed. */
  IsDeleted?: number | null
}

/** Somebody who receives a copy. */
export interface CopiedAccount {
  ID?: string
  AccountID: string
  AccountName: string
  Number?: number
  IsDeleted?: number | null
}

export interface FlowImage {
  ID?: string | null
  FileUrl: string
  Label?: string | null
  Number?: number
  IsDeleted?: number | null
}

/** What a form sends of the approval, beside its record. What was stored and then removed follows with `IsDeleted` 1. */
export interface WorkFlowModel {
  WorkFlowNodeList: FlowNode[]
  RtAccountList: CopiedAccount[]
  ImageList: FlowImage[]
  FileItemList: FileItem[]
}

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
  /** Whose turn it is. */
  CurrentAccountID?: string
}

/** What all documents under approval have in common, as the server answers it. */
export interface CommonInfos {
  WorkFlow?: WorkFlow | null
  WorkFlowNodeList?: (FlowNode & { NodeID: string })[] | null
  WorkFlowAccountList?: CopiedAccount[] | null
  RouteLogList?: RouteLog[] | null
  ImageList?: FlowImage[] | null
  FileItemList?: FileItem[] | null
}

/** One of the amounts into which a document divides its sum. */
export interface TaxLine {
  TaxDetailID?: string
  TaxCategoryName: string
  /** A fraction: 0.09 for 9 %. */
  TaxRate: number
  /** With tax; as typed. */
  AssessAmountTax: string | number
  AssessAmount: string | number
  Type?: number
  IsDeleted?: number | null
}

export type TaxCategory = Pick<TaxLine, 'TaxCategoryName' | 'TaxRate'>

/** What somebody does with a document whose turn is his. */
export const FLOW_ACTION = { APPROVE: 2, REJECT: 3, RELAUNCH: 5 } as const

export const DOCUMENT_STATUS = { DRAFT: 1, ON_SITE: 2, OFFICE: 3, APPROVED: 4, REJECTED: 5, VOID: 255 } as const
