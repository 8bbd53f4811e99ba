import { logFailure } from '@/app/failureLog'
import { throwIfOffline } from '@/app/online'
import { mayLoadUnrequestedData } from '@/app/wifiOnly'
import { NativeUtil } from '@/native'
import { storeStaff } from '@/services/baseData'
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
import { createChangedRowsWriter } from '@/sync/store'
import { selectManyRows } from './longTable'
import {
  personFromDepartmentAccount,
  headPictureThumbnail,
  personFromParticipant,
  personFromStaff,
  withoutContractors,
} from './records'

export const TIME_BEFORE_ALL_CHANGES = '1960/1/1 00:00:00'

async function read<Row>(table: string, condition?: object | null): Promise<Row[]> {
  if (!condition) return []
  return selectManyRows<Row>(table, condition).catch((error: unknown) => {
    logFailure(error)
    return []
  })
}

/** Reads the people who meet the conditions from the phone. The same person may be in the result several times. */
async function select([ofStaff, ofParticipants, ofDepartments]: PeopleConditions, NoUser: PeopleRequest['NoUser']) {
  const [staff, participants, departments] = await Promise.all([
    read<PersonRecord>('t_personnel_company', ofStaff),
    read<ParticipantRow>('t_participants', ofParticipants),
    read<DepartmentAccountRow>('t_department_account', ofDepartments),
  ])
  const firms = participants.map(personFromParticipant)
  return [
    ...staff.map(personFromStaff),
    ...(NoUser ? withoutContractors(firms) : firms),
    ...departments.map(personFromDepartmentAccount),
  ]
}

async function download([ofStaff, ofParticipants]: PeopleConditions, project: Project | null) {
  const fetchStaff = async (OrgID: string) => {
    const staff = await SynchronizeAccountList({ ProjectOrgIDList: [OrgID], LastUpdateTime: TIME_BEFORE_ALL_CHANGES })
    if (!staff.length) return
    await storeStaff(staff)
    if (mayLoadUnrequestedData()) NativeUtil.downloadImg(staff.map(({ headimg }) => headimg)).catch(logFailure)
  }
  const fetchParticipants = async (ProID: string) => {
    const rows = await SynchronizeParticipantsList({
      ProjectGuidList: [ProID],
      LastUpdateTime: TIME_BEFORE_ALL_CHANGES,
    })
    if (rows.length) await createChangedRowsWriter('t_participants', 'ParticipantsID')(rows)
  }
  const ProID = ofParticipants && (ofParticipants.ProID ?? project?.ProID)
  await Promise.all([ofStaff && fetchStaff(ofStaff.OrgID), ProID && fetchParticipants(ProID)])
}

/**
 * Reads the people whom a picker offers from the phone. If there are none yet, downloads them first; throws without a
 * network.
 */
export async function loadPeopleOnPhone({ searchStr, NoUser }: PeopleRequest, project: Project | null) {
  const conditions: PeopleConditions =
    searchStr ?? (project ? [{ OrgID: project.OrgID }, { ProID: project.ProID }] : [])
  const people = await select(conditions, NoUser)
  if (people.length) return people
  throwIfOffline()
  await download(conditions, project)
  // Shows the pictures from the server, because the phone may not have them yet.
  return (await select(conditions, NoUser)).map((person) => ({ ...person, url: headPictureThumbnail(person.headimg) }))
}
