import { type PagedResult, post } from '@/app/request'
import { listOf, type Page, paged } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import { hasLeft } from '@/services/baseData/people'
import type { CompanyPerson } from '@/services/baseData/records'

/** Somebody to choose: the row of the list that names the person, with these fields set alike for every list. */
export interface PersonRecord {
  /** Of the account. */
  id: string
  username: string
  mphone?: string
  /** Of a small head picture, where there is one. */
  url?: string
  /** The head picture, as records name it. */
  headimg?: string
  HeadImg?: string | null
  /** 3: the owner. 4: the supervisor. 1 and 5: the contractor's side. */
  OrgType?: number
  OrgID?: string
  OrgName?: string
  PostName?: string
  Description?: string
  /** The letter under which the name stands. */
  firstletter?: string
  Firstletter?: string
  ContractorsID?: string
  phoneHideText?: string
}

/** Column equals value; one for each list, null for one that isn't wanted. */
export type PeopleConditions = readonly [
  staff?: { OrgID: string } | null,
  participants?: { ProID?: string; ContractorsID?: string | null } | null,
  departments?: { DesignInspectionBatchID: string } | null,
]

/** Whom a people picker offers, and how it answers. */
export interface PeopleRequest {
  /** One person or several; without it the picker is a phone book. */
  type?: 'radio' | 'checkbox' | null
  title?: string
  /** The route of the page that gets the answer. */
  path?: string
  /** The ids of the people chosen so far. */
  checkerValue?: readonly string[] | string | null
  /** Which of the pickers was meant; neither reads it. */
  online?: boolean
  /** The same people as records. */
  peopleArr?: readonly PersonRecord[] | null
  searchStr?: PeopleConditions | null
  /** A contract's parties: 1 the owner, 2 the supervisor, 3 the contractor's side. `OrgID` may hold several ids. */
  coordinationStr?: { ProjectID: string; OrgID?: string; OrgTypeList?: readonly (1 | 2 | 3)[] | null } | null
  /** Of these parties the owner alone. */
  onlyPartyA?: boolean
  /** A search among accounts; `apiCode` tells among which. */
  businessDocking?: boolean
  apiCode?: 1 | 2 | 3 | null
  /** People chosen lately aren't offered first. */
  hiddenCommonly?: boolean
  showPhoneNumber?: boolean
  /** The user may not be chosen. */
  noCreater?: boolean
  /** Leaves out the contractor's side; an id also keeps that person from being chosen. */
  NoUser?: boolean | string | null
}

/** A person as the account searches answer. */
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

type Search = (fields: Page & { PostContent: object }) => Promise<PagedResult<AccountRow>>

const search =
  (key: EndpointKey): Search =>
  ({ PostContent, ...page }) =>
    paged<object, AccountRow>(key)(PostContent, page)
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

const getStaff = listOf<Since & { ProjectOrgIDList: string[] }, CompanyPerson>('SynchronizeAccountList')

/** The staff of the owner's organisations, without those who have left. */
export const SynchronizeAccountList = async (wish: Parameters<typeof getStaff>[0]) =>
  (await getStaff(wish)).filter((person) => !hasLeft(person))

export const SynchronizeParticipantsList = listOf<Since & { ProjectGuidList: (string | undefined)[] }, ParticipantRow>(
  'SynchronizeParticipantsList',
)

const getDepartments = listOf<Since & { DesignInspectionBatchIDList: string[] }, DepartmentAccountRow>(
  'SynchronizeDepartmentAccountList',
)

export const SynchronizeDepartmentAccountList = ({
  PostContent,
}: {
  PostContent: Parameters<typeof getDepartments>[0]
}) => getDepartments(PostContent)

/** Empty when the account has none. */
export const GetAccountPhone = async (AccountID: string) =>
  (await post('GetAccountPhone', { PostContent: AccountID })).Msg || ''
