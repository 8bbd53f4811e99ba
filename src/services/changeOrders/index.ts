import { action, paged } from '@/app/request/actions'
import type {
  ChangeNotice,
  ChangeOrderRow,
  Completion,
  CompletionModel,
  Instruction,
  NoticeModel,
  SynergyCommand,
} from './records'

export * from './records'

export const GetEngineeringContactModel = action<string, NoticeModel>('GetEngineeringContactModel')

type OfNotice = { EngineeringContactID: string }

export const EngineeringContactSynergyCommandList = action<OfNotice, Instruction[] | null>(
  'EngineeringContactSynergyCommandList',
)
export const SynergyCommandSaveOrUpdate = action<Instruction[], Instruction[] | null>('SynergyCommandSaveOrUpdate')

/** `Status` 2 finds only issued orders. */
type OrderWish = OfNotice & { OrderBy?: string; Status?: number | null }

export const SynergyCommandList = action<OrderWish, SynergyCommand[] | null>('SynergyCommandList')
export const SynergyCommandGetSynergyCommandList = action<OrderWish, SynergyCommand[] | null>(
  'SynergyCommandGetSynergyCommandList',
)
export const SynergyCommandGet = action<string, SynergyCommand>('SynergyCommandGet')
/** The order to which a completion belongs, by the completion's id. */
export const SynergyCommandGetModelByID = action<
  string,
  Pick<SynergyCommand, 'SynergyCommandID' | 'SynergyCommandName'> | null
>('SynergyCommandGetModelByID')

export interface Clerk {
  AccountName: string
  Phone: string | null
}

/** The owner's clerk for the papers of a document. */
export const GetSingleCostSynergyAccount = action<{ BusinessTableID: string }, Clerk | null>(
  'GetSingleCostSynergyAccount',
)

export interface PartyB {
  IncContractID: string
  PartyBID: string
  PartyBName: string
}

export const ZavivivuvuGetOrgByIncContractID = action<string[], PartyB[] | null>('ZavivivuvuGetOrgByIncContractID')

export const GetEngineeringCompleteModel = action<string, CompletionModel>('GetEngineeringCompleteModel')

export const UpdateEngineeringComplete = action<object, string>('UpdateEngineeringComplete')

export interface OrderFilter {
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
 * Notices of site visas for which a completion can be created. For design changes:
 * `EngineeringContactGetDesignChangeList`.
 */
export const GetEngineeringContactList = paged<NoticeFilter, PickedNotice>('GetEngineeringContactList')
export const EngineeringContactGetDesignChangeList = paged<NoticeFilter, PickedNotice>(
  'EngineeringContactGetDesignChangeList',
)

export interface OrderCounts {
  OverdueCount: number
  ExactPriceCount: number
}

export const GetPageAuthority = paged<OrderFilter, ChangeOrderRow>('GetPageAuthority')
export const GetPageAuthorityComplete = paged<OrderFilter, ChangeOrderRow>('GetPageAuthorityComplete')
export const GetAuthorityCount = action<OrderFilter, OrderCounts>('GetAuthorityCount')
export const CompleteGetAuthorityCount = action<OrderFilter, OrderCounts>('CompleteGetAuthorityCount')

/** Name and phone number: "王敏（13800000000）". Leaves out a remark in parentheses after the name. */
export const clerkText = ({ AccountName, Phone }: Clerk) => AccountName.split('（')[0] + (Phone ? `（${Phone}）` : '')

export type { Completion }
