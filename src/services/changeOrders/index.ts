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

/** `Status` 2: only issued ones. */
type OrderWish = OfNotice & { OrderBy?: string; Status?: number | null }

export const SynergyCommandList = action<OrderWish, SynergyCommand[] | null>('SynergyCommandList')
export const SynergyCommandGetSynergyCommandList = action<OrderWish, SynergyCommand[] | null>(
  'SynergyCommandGetSynergyCommandList',
)
export const SynergyCommandGet = action<string, SynergyCommand>('SynergyCommandGet')
/** The order on which a completion stands. */
export const SynergyCommandGetModelByID = action<
  string,
  Pick<SynergyCommand, 'SynergyCommandID' | 'SynergyCommandName'> | null
>('SynergyCommandGetModelByID')

export interface Clerk {
  AccountName: string
  Phone: string | null
}

/** Whoever looks after the papers of a document on the owner's side. */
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
  /** 1: over time. 2: begun by the user. 3: waiting for its price. */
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

/** The notices on which a completion can stand: of site visas, and of design changes. */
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

/** "王敏（13800000000）": the clerk's name may carry a remark of its own. */
export const clerkText = ({ AccountName, Phone }: Clerk) => AccountName.split('（')[0] + (Phone ? `（${Phone}）` : '')

export type { Completion }
