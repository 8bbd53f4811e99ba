import { logFailure } from '@/app/failureLog'
import { needNetwork } from '@/app/online'
import { mayStartByItself } from '@/app/wifiOnly'
import { NativeUtil } from '@/native'
import { storePeople } from '@/services/baseData'
import type { CompanyPerson } from '@/services/baseData/records'
import {
  type DepartmentAccountRow,
  type ParticipantRow,
  type PeopleConditions,
  type PeopleRequest,
  type PersonRecord,
  SynchronizeAccountList,
  SynchronizeParticipantsList,
} from '@/services/people'
import type { Project } from '@/services/projects'
import { storeChanges } from '@/sync/store'
import { selectMany } from './longTable'
import { departmentMember, headPicture, participant, staffMember, withoutContractors } from './records'

export const SINCE_EVER = '1960/1/1 00:00:00'

async function read<Row>(table: string, condition?: object | null): Promise<Row[]> {
  if (!condition) return []
  return selectMany<Row>(table, condition).catch((error: unknown) => {
    logFailure(error)
    return []
  })
}

/** Whoever works for several firms stands there for each. */
async function select([ofStaff, ofParticipants, ofDepartments]: PeopleConditions, NoUser: PeopleRequest['NoUser']) {
  const [staff, participants, departments] = await Promise.all([
    read<PersonRecord>('t_personnel_company', ofStaff),
    read<ParticipantRow>('t_participants', ofParticipants),
    read<DepartmentAccountRow>('t_department_account', ofDepartments),
  ])
  const firms = participants.map(participant)
  return [
    ...staff.map(staffMember),
    ...(NoUser ? withoutContractors(firms) : firms),
    ...departments.map(departmentMember),
  ]
}

/** Forms ask the phone who is there: whoever has joined since its last synchronisation comes with the lists that are fetched. */
export const keepStaff = async (staff: readonly CompanyPerson[]) => {
  if (staff.length) await storePeople([...staff])
}

export const keepParticipants = async (rows: readonly ParticipantRow[]) => {
  if (rows.length) await storeChanges('t_participants', 'ParticipantsID')([...rows])
}

async function download([ofStaff, ofParticipants]: PeopleConditions, project: Project | null) {
  const fetchStaff = async (OrgID: string) => {
    const staff = await SynchronizeAccountList({ ProjectOrgIDList: [OrgID], LastUpdateTime: SINCE_EVER })
    await keepStaff(staff)
    if (mayStartByItself()) NativeUtil.downloadImg(staff.map(({ headimg }) => headimg)).catch(logFailure)
  }
  const fetchParticipants = async (ProID: string) => {
    const rows = await SynchronizeParticipantsList({ ProjectGuidList: [ProID], LastUpdateTime: SINCE_EVER })
    await keepParticipants(rows)
  }
  const ProID = ofParticipants && (ofParticipants.ProID ?? project?.ProID)
  await Promise.all([ofStaff && fetchStaff(ofStaff.OrgID), ProID && fetchParticipants(ProID)])
}

const accountsIn = async (staff: object, participants: object): Promise<[string[], string[]]> => [
  (await read<PersonRecord>('t_personnel_company', staff)).map(({ id }) => id),
  (await read<ParticipantRow>('t_participants', participants)).map(({ AccountID }) => AccountID),
]

/** Those who have no part in the project: the phone knows all of its people, or these from other projects alone. */
export async function strangersAmong(
  accounts: readonly string[],
  { OrgID, ProID }: Pick<Project, 'OrgID' | 'ProID'>,
): Promise<Set<string>> {
  const [staff, participants] = await accountsIn({ OrgID }, { ProID })
  const present = new Set([...staff, ...participants])
  const absent = accounts.filter((account) => account && !present.has(account))
  if (!absent.length || (staff.length && participants.length)) return new Set(absent)
  return new Set((await accountsIn({ id: absent }, { AccountID: absent })).flat())
}

/** The phone knows the people of the firm, and he is none of them. */
export async function hasLeftFirm(AccountID: string, ContractorsID: string): Promise<boolean> {
  const people = await read<ParticipantRow>('t_participants', { ContractorsID })
  return people.length > 0 && !people.some((person) => person.AccountID === AccountID)
}

/** The people on the phone whom the request means; a phone that has none of them yet fetches them. */
export async function storedPeople({ searchStr, NoUser }: PeopleRequest, project: Project | null) {
  const conditions: PeopleConditions =
    searchStr ?? (project ? [{ OrgID: project.OrgID }, { ProID: project.ProID }] : [])
  const people = await select(conditions, NoUser)
  if (people.length) return people
  needNetwork()
  await download(conditions, project)
  // Their pictures are still on the way to the phone.
  return (await select(conditions, NoUser)).map((person) => ({ ...person, url: headPicture(person.headimg) }))
}
