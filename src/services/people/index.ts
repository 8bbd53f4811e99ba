import { type PagedResult, post } from '@/app/request'
import { listAction, type PagingFields, pagedAction } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import { hasLeftOrganisation } from '@/services/baseData/people'
import type { CompanyPerson } from '@/services/baseData/records'

/** A person in a people picker. The record also keeps the other fields of the list from which the person comes. */
export interface PersonRecord {
  /** Id of the person's account. */
  id: string
  username: string
  mphone?: string
  /** Address of a small head picture that can be shown at once. */
  url?: string
  /** Address of the head picture on the server. */
  headimg?: string
  HeadImg?: string | null
  /** Kind of the person's organisation. 3: owner. 4: supervisor. 1 and 5: contractors. */
  OrgType?: number
  OrgID?: string
  OrgName?: string
  PostName?: string
  Description?: string
  /** First letter of the name, under which lists show the person. */
  firstletter?: string
  Firstletter?: string
  ContractorsID?: string
  phoneHideText?: string
}

/**
 * For each of three lists of people: the values that a person's columns must have. Null: the picker offers nobody from
 * the list.
 */
export type PeopleConditions = readonly [
  staff?: { OrgID: string } | null,
  participants?: { ProID?: string; ContractorsID?: string | null } | null,
  departments?: { DesignInspectionBatchID: string } | null,
]

/** Whom a people picker offers, and how it returns the choice. */
export interface PeopleRequest {
  /**
   * Choose one person ("radio") or several ("checkbox"). If absent, the picker is a phone book: a tap calls the person.
   */
  type?: 'radio' | 'checkbox' | null
  title?: string
  /** Route of the page that gets the chosen people. */
  path?: string
  /** The ids of the people chosen so far. */
  checkerValue?: readonly string[] | string | null
  /** Opens the picker that loads people from the server, instead of the one that reads them from the phone. */
  online?: boolean
  /** The people chosen so far, as records. */
  peopleArr?: readonly PersonRecord[] | null
  searchStr?: PeopleConditions | null
  /**
   * Offers people of the parties of a contract. `OrgTypeList`: 1 owner, 2 supervisor, 3 contractors. `OrgID` can hold
   * several ids, joined with commas.
   */
  coordinationStr?: { ProjectID: string; OrgID?: string; OrgTypeList?: readonly (1 | 2 | 3)[] | null } | null
  /** Together with `coordinationStr`: offers only people of the owner. */
  onlyPartyA?: boolean
  /** Searches the owner's accounts on the server, or the accounts that `apiCode` selects. */
  businessDocking?: boolean
  /** 1: all accounts. 2 and 3: accounts of a project. */
  apiCode?: 1 | 2 | 3 | null
  /** Doesn't show the recently chosen people at the top. */
  hiddenCommonly?: boolean
  showPhoneNumber?: boolean
  /** With `type` "radio": the signed-in user can't be chosen. */
  noCreater?: boolean
  /**
   * If set, leaves out people of contractors, except in a search on the server. With `type` "radio", the id of a person
   * also prevents that person from being chosen.
   */
  NoUser?: boolean | string | null
}

/** A person in the response of a search among accounts. */
export interface AccountRow extends Partial<PersonRecord> {
  AccountID?: string
  AccountName?: string
  Phone?: string
  HeadImg?: string | null
}

export interface ParticipantRow {
  ParticipantsID: string
  AccountID: string
  ParticipantsName: string
  Phone: string
  headimg?: string
  OrgType: number
  ContractorsID: string
  IsDeleted?: boolean
}

export interface DepartmentAccountRow {
  AccountID: string
  AccountName: string
  HeadImg?: string | null
  IsDeleted?: boolean
}

const PAGE_SIZE = 20

type Search = (fields: PagingFields & { PostContent: object }) => Promise<PagedResult<AccountRow>>

const search =
  (key: EndpointKey): Search =>
  ({ PostContent, ...page }) =>
    pagedAction<object, AccountRow>(key)(PostContent, page)
const pageOf = (key: EndpointKey) => (PostContent: object, PageNumber: number) =>
  search(key)({ PostContent, PageNumber, PageSize: PAGE_SIZE })

export const GetPageAccount = pageOf('GetPageAccount')
export const GetAccountUnionAllPage = pageOf('GetAccountUnionAllPage')
export const GetAccountByConditonAccount = pageOf('GetAccountByConditonAccount')
export const AccountGetPageAccountByModel = search('AccountGetPageAccountByModel')
export const AccountGetAccountByConditon = search('AccountGetAccountByConditon')
export const AccountGetProAccountByConditonPage = search('AccountGetProAccountByConditonPage')
export const AccountGetAllAccountByA = search('AccountGetAllAccountByA')

interface Since {
  LastUpdateTime: string
}

const getStaff = listAction<Since & { ProjectOrgIDList: string[] }, CompanyPerson>('SynchronizeAccountList')

/** Loads the staff of the owner's organisations, without people who have left. */
export const SynchronizeAccountList = async (wish: Parameters<typeof getStaff>[0]) =>
  (await getStaff(wish)).filter((person) => !hasLeftOrganisation(person))

export const SynchronizeParticipantsList = listAction<
  Since & { ProjectGuidList: (string | undefined)[] },
  ParticipantRow
>('SynchronizeParticipantsList')

const getDepartments = listAction<Since & { DesignInspectionBatchIDList: string[] }, DepartmentAccountRow>(
  'SynchronizeDepartmentAccountList',
)

export const SynchronizeDepartmentAccountList = ({
  PostContent,
}: {
  PostContent: Parameters<typeof getDepartments>[0]
}) => getDepartments(PostContent)

/** Loads the phone number of an account; empty if it has none. */
export const GetAccountPhone = async (AccountID: string) =>
  (await post('GetAccountPhone', { PostContent: AccountID })).Msg || ''
