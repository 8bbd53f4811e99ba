import { logFailure } from '@/app/failureLog'
import type { PagedResult } from '@/app/request'
import type { PageRequest } from '@/components/list'
import { CONTRACTOR_ORG_TYPES, OWNER_ORG_TYPE, SUPERVISION_ORG_TYPE } from '@/config/organisations'
import * as service from '@/services/people'
import type { AccountRow, PeopleConditions, PeopleRequest, PersonRecord } from '@/services/people'
import {
  personFromAccount,
  personFromDepartmentAccount,
  headPictureThumbnail,
  personFromParticipant,
  personFromStaff,
  withoutContractors,
} from '@/services/people/records'
import { TIME_BEFORE_ALL_CHANGES } from '@/services/people/stored'
import { currentProject } from '@/services/projects'
import { distinct } from '@/utils'

type Search = (username: string, page: PageRequest) => Promise<PagedResult<AccountRow>>

const ORG_TYPES = { 1: [OWNER_ORG_TYPE], 2: [SUPERVISION_ORG_TYPE], 3: CONTRACTOR_ORG_TYPES }
/** The status values of accounts that are in use. */
const ACTIVE_STATUSES = [10, 20]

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
    service.GetAccountByConditonAccount(
      { OrgType: OWNER_ORG_TYPE, ProID, StatusList: ACTIVE_STATUSES, username },
      PageNumber,
    )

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

/** Returns a function that asks the server for a page of people whose names contain a text. */
export function createPeopleSearch(request: PeopleRequest, pid: string) {
  const search = searchFor(request, pid)
  return async (username: string, page: PageRequest): Promise<PagedResult<PersonRecord>> => {
    const answer = await search(username, page)
    return { ...answer, Items: answer.Items.map((row) => personFromAccount(row, request)) }
  }
}

const isThere = ({ IsDeleted }: { IsDeleted?: boolean }) => !IsDeleted
const withHead = (person: PersonRecord) => ({ ...person, url: headPictureThumbnail(person.headimg ?? person.HeadImg) })

async function fetchStaff({ OrgID }: NonNullable<PeopleConditions[0]>) {
  const staff = await service.SynchronizeAccountList({
    ProjectOrgIDList: [OrgID],
    LastUpdateTime: TIME_BEFORE_ALL_CHANGES,
  })
  return staff.map(personFromStaff).map(withHead)
}

async function fetchParticipants({ ProID, ContractorsID }: NonNullable<PeopleConditions[1]>) {
  const project = ProID ?? currentProject()?.ProID
  const rows = await service.SynchronizeParticipantsList({
    ProjectGuidList: project ? [project] : [],
    LastUpdateTime: TIME_BEFORE_ALL_CHANGES,
  })
  return rows
    .filter((row) => isThere(row) && (!ContractorsID || row.ContractorsID === ContractorsID))
    .map(personFromParticipant)
}

async function fetchDepartments({ DesignInspectionBatchID }: NonNullable<PeopleConditions[2]>) {
  const PostContent = {
    LastUpdateTime: TIME_BEFORE_ALL_CHANGES,
    DesignInspectionBatchIDList: [DesignInspectionBatchID],
  }
  const rows = await service.SynchronizeDepartmentAccountList({ PostContent })
  return rows.filter(isThere).map(personFromDepartmentAccount).map(withHead)
}

/**
 * Downloads whole lists of people, without storing them. If a list fails, returns the people of the earlier lists.
 * Throws if these are empty.
 */
export async function downloadPeople(
  [ofStaff, ofParticipants, ofDepartments]: PeopleConditions,
  { NoUser }: Pick<PeopleRequest, 'NoUser'>,
): Promise<PersonRecord[]> {
  let people: PersonRecord[] = []
  const add = (more: readonly PersonRecord[]) => {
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
