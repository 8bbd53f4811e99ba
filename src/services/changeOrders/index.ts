import { serverAction, pagedAction } from '@/app/request/actions'
import { documentAction } from '../workflow/documentAction'
import type {
  ChangeNotice,
  ChangeOrderRow,
  ChangeCompletion,
  ChangeCompletionModel,
  OwnerInstruction,
  ChangeNoticeModel,
  SynergyCommand,
} from './records'

export * from './records'

export const GetEngineeringContactModel = documentAction<string, ChangeNoticeModel>('GetEngineeringContactModel')

type OfNotice = { EngineeringContactID: string }

export const EngineeringContactSynergyCommandList = serverAction<OfNotice, OwnerInstruction[] | null>(
  'EngineeringContactSynergyCommandList',
)
export const SynergyCommandSaveOrUpdate = serverAction<OwnerInstruction[], OwnerInstruction[] | null>(
  'SynergyCommandSaveOrUpdate',
)

/** `Status` 2 finds only issued orders. */
type OrderWish = OfNotice & { OrderBy?: string; Status?: number | null }

export const SynergyCommandList = serverAction<OrderWish, SynergyCommand[] | null>('SynergyCommandList')
export const SynergyCommandGetSynergyCommandList = serverAction<OrderWish, SynergyCommand[] | null>(
  'SynergyCommandGetSynergyCommandList',
)
export const SynergyCommandGet = serverAction<string, SynergyCommand>('SynergyCommandGet')
/** Requests the order to which a completion belongs, by the id of the completion. */
export const SynergyCommandGetModelByID = serverAction<
  string,
  Pick<SynergyCommand, 'SynergyCommandID' | 'SynergyCommandName'> | null
>('SynergyCommandGetModelByID')

export interface DocumentClerk {
  AccountName: string
  Phone: string | null
}

/** Requests the owner's record clerk for the project to which a document belongs. */
export const GetSingleCostSynergyAccount = serverAction<{ BusinessTableID: string }, DocumentClerk | null>(
  'GetSingleCostSynergyAccount',
)

export interface PartyB {
  IncContractID: string
  PartyBID: string
  PartyBName: string
}

export const ZavivivuvuGetOrgByIncContractID = serverAction<string[], PartyB[] | null>(
  'ZavivivuvuGetOrgByIncContractID',
)

export const GetEngineeringCompleteModel = documentAction<string, ChangeCompletionModel>('GetEngineeringCompleteModel')

export const UpdateEngineeringComplete = serverAction<object, string>('UpdateEngineeringComplete')

export interface ChangeOrderFilter {
  OrgType?: number
  ProID?: string
  ChangeType: number
  /** 1: late documents. 2: the user's own documents. 3: completions that wait for their price. */
  Type?: number
  KeyWord?: string
  ChangeCategoryID?: string
  RelatedMajorsID?: string
  DeclarationTimeStart?: string
  DeclarationTimeEnd?: string
  Status?: string
  Deadline?: unknown
  WorkDayEnum?: unknown
}

interface NoticeFilter {
  ProID: string
  ChangeType: number
  OrgType?: number
  ChangeName: string
}

type PickedNotice = ChangeNotice & { EngineeringContactID: string }

/**
 * Loads the notices of site visas for which a completion can be created. For notices of design changes, use
 * `EngineeringContactGetDesignChangeList`.
 */
export const GetEngineeringContactList = pagedAction<NoticeFilter, PickedNotice>('GetEngineeringContactList')
export const EngineeringContactGetDesignChangeList = pagedAction<NoticeFilter, PickedNotice>(
  'EngineeringContactGetDesignChangeList',
)

export interface ChangeOrderCounts {
  OverdueCount: number
  ExactPriceCount: number
}

export const GetPageAuthority = pagedAction<ChangeOrderFilter, ChangeOrderRow>('GetPageAuthority')
export const GetPageAuthorityComplete = pagedAction<ChangeOrderFilter, ChangeOrderRow>('GetPageAuthorityComplete')
export const GetAuthorityCount = serverAction<ChangeOrderFilter, ChangeOrderCounts>('GetAuthorityCount')
export const CompleteGetAuthorityCount = serverAction<ChangeOrderFilter, ChangeOrderCounts>('CompleteGetAuthorityCount')

/** Name and phone number: "王敏（13800000000）". Leaves out a remark in parentheses after the name. */
export const clerkNameWithPhone = ({ AccountName, Phone }: DocumentClerk) =>
  AccountName.split('（')[0] + (Phone ? `（${Phone}）` : '')

export type { ChangeCompletion }
