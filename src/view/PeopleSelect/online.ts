import { logFailure } from '@/app/failureLog'
import type { PagedResult } from '@/app/request'
import type { PageRequest } from '@/components/list'
import { CONTRACTORS, OWNER, SUPERVISION } from '@/config/organisations'
import * as service from '@/services/people'
import type { AccountRow, PeopleConditions, PeopleRequest, PersonRecord } from '@/services/people'
import {
  accountHolder,
  departmentMember,
  headPicture,
  participant,
  staffMember,
  withoutContractors,
} from '@/services/people/records'
import { SINCE_EVER } from '@/services/people/stored'
import { currentProject } from '@/services/projects'
import { distinct } from '@/utils'

type Search = (username: string, page: PageRequest) => Promise<PagedResult<AccountRow>>

const ORG_TYPES = { 1: [OWNER], 2: [SUPERVISION], 3: CONTRACTORS }
/** Accounts in use. */
const PRESENT = [10, 20]

function ofParties(parties: NonNullable<PeopleRequest['coordinationStr']>): Search {
  const { ProjectID, OrgID } = parties
  const wanted = parties.OrgTypeList ?? [1, 2, 3]
  const PartyBIDList = OrgID ? OrgID.split(',') : []
  const types = ([1, 2, 3] as const).filter((party) => wanted.includes(party)).flatMap((party) => ORG_TYPES[party])
  return (username, { PageNumber }) =>
    service.GetAccountUnionAllPage({ ProjectID, OrgID, PartyBIDList, OrgTypeList: types, username }, PageNumber)
}

const ofOwner =
  (ProID: string): Search =>
  (username, { PageNumber }) =>
    service.GetAccountByConditonAccount({ OrgType: OWNER, ProID, StatusList: PRESENT, username }, PageNumber)

function amongAccounts(apiCode: PeopleRequest['apiCode'], pid: string): Search {
  const project = currentProject()?.ProID
  return (username, page) => {
    switch (apiCode) {
      case 1:
        return service.AccountGetPageAccountByModel({ ...page, PostContent: { username } })
      case 2:
        return service.AccountGetAccountByConditon({ ...page, PostContent: { username, ProID: project } })
      case 3:
        return service.AccountGetProAccountByConditonPage({
          ...page,
          PostContent: { ProjectID: pid || project, UserName: username },
        })
      default:
        return service.AccountGetAllAccountByA({ ...page, PostContent: { username } })
    }
  }
}

function searchFor({ coordinationStr, onlyPartyA, businessDocking, apiCode }: PeopleRequest, pid: string): Search {
  if (businessDocking) return amongAccounts(apiCode, pid)
  if (coordinationStr) return onlyPartyA ? ofOwner(coordinationStr.ProjectID) : ofParties(coordinationStr)
  return (username, { PageNumber }) => service.GetPageAccount({ username }, PageNumber)
}

/** Asks the server for a page of the people whose names hold the text. */
export function peopleSearch(request: PeopleRequest, pid: string) {
  const search = searchFor(request, pid)
  return async (username: string, page: PageRequest): Promise<PagedResult<PersonRecord>> => {
    const answer = await search(username, page)
    return { ...answer, Items: answer.Items.map((row) => accountHolder(row, request)) }
  }
}

const isThere = ({ IsDeleted }: { IsDeleted?: boolean }) => !IsDeleted
const withHead = (person: PersonRecord) => ({ ...person, url: headPicture(person.headimg ?? person.HeadImg) })

async function fetchStaff({ OrgID }: NonNullable<PeopleConditions[0]>) {
  const staff = await service.SynchronizeAccountList({ ProjectOrgIDList: [OrgID], LastUpdateTime: SINCE_EVER })
  return staff.map(staffMember).map(withHead)
}

async function fetchParticipants({ ProID, ContractorsID }: NonNullable<PeopleConditions[1]>) {
  const project = ProID ?? currentProject()?.ProID
  const rows = await service.SynchronizeParticipantsList({
    ProjectGuidList: project ? [project] : [],
    LastUpdateTime: SINCE_EVER,
  })
  return rows.filter((row) => isThere(row) && (!ContractorsID || row.ContractorsID === ContractorsID)).map(participant)
}

async function fetchDepartments({ DesignInspectionBatchID }: NonNullable<PeopleConditions[2]>) {
  const PostContent = { LastUpdateTime: SINCE_EVER, DesignInspectionBatchIDList: [DesignInspectionBatchID] }
  const rows = await service.SynchronizeDepartmentAccountList({ PostContent })
  return rows.filter(isThere).map(departmentMember).map(withHead)
}

/** Fetches whole lists, of which nothing stays on the phone. One that fails takes nothing from those before it. */
export async function downloadedPeople(
  [ofStaff, ofParticipants, ofDepartments]: PeopleConditions,
  NoUser: PeopleRequest['NoUser'],
): Promise<PersonRecord[]> {
  let people: PersonRecord[] = []
  const add = (more: PersonRecord[]) => {
    people = distinct([...people, ...more], 'id')
  }
  try {
    if (ofStaff) add(await fetchStaff(ofStaff))
    if (ofParticipants) {
      const firms = await fetchParticipants(ofParticipants)
      add(NoUser ? withoutContractors(firms) : firms)
    }
    if (ofDepartments) add(await fetchDepartments(ofDepartments))
  } catch (error) {
    if (!people.length) throw error
    logFailure(error)
  }
  return people
}
