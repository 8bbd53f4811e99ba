/*
 * Counts for each person on a project how many different records they worked on in a period. A
 * finder for each count turns stored work into actions of one shape, with key, account, project
 * and time. These are gathered into sets of keys by account, and the sizes of the sets become the
 * figures in the rows. Access to the project is checked before anything is counted.
 */
import { PROBLEM_STEP } from '../../src/services/checkProblems/actions'
import { MATERIAL_STATUS } from '../../src/services/materialAcceptance/rules'
import type { StaffWork } from '../../src/services/workload'
import { parseTime, type SignedCall } from '../action'
import { requireProject } from '../company/access'
import { findPeople } from '../company/directory'
import { accounts, memberships, organisations } from '../company/records'
import type { Store } from '../store/store'
import { materialAcceptances } from '../work/materialAcceptances'
import { findMeasurementsWithPoints } from '../work/measuredQuantity'
import {
  createAcceptanceActionFinder,
  type ScorableAction,
  findProblemRegistrationActions,
  createProblemStepActionFinder,
} from '../work/scores'

export interface WorkloadFilter {
  StartTime: string | null
  EndTime: string | null
  ProID: string
  OrgType: number[]
}

type Count = Exclude<keyof StaffWork, 'UserName' | 'CompanyName'>

/** Finds the work for each count. Work with the same `key` counts only once for a person. */
const counted: Record<Count, (store: Store) => ScorableAction[]> = {
  CheckProblemNum: findProblemRegistrationActions,
  ActualRectificationNum: createProblemStepActionFinder(PROBLEM_STEP.REPLY),
  ProcessCreateNum: createAcceptanceActionFinder('CreaterID', 'DeclareTime'),
  ProcessAcceptanceNum: createAcceptanceActionFinder('AcceptanceAccountStr', 'EndTime'),
  // The key is the floor, so three measurements by one person on the same floor count as one.
  MeasureRecordNum: (store) =>
    findMeasurementsWithPoints(store).map(({ ProID, MeasureModel: model }) => ({
      key: model.FloorID,
      account: model.CreaterID,
      project: ProID,
      time: model.CreateTime,
    })),
  // Each entry in the track list counts for the account that made it, so several people can get
  // credit for one delivery. Two entries by the same person on it still count once.
  MaterialAcceptanceCount: (store) =>
    store
      .table(materialAcceptances)
      .all()
      .filter(({ Status }) => Status !== MATERIAL_STATUS.VOID)
      .flatMap(({ ProjectID, TrackList }) =>
        TrackList.map(({ TrackingModel: { MaterialAcceptanceID, CreaterID, CreateTime } }) => ({
          key: MaterialAcceptanceID,
          account: CreaterID,
          project: ProjectID,
          time: CreateTime,
        })),
      ),
}

const counts = Object.keys(counted) as Count[]

/** For each account and count: the keys of the records on which the account has worked, each key once. */
function workOf(store: Store, { ProID, StartTime, EndTime }: WorkloadFilter) {
  // A limit that is missing stays open. The extra 1000 ms include the second that `EndTime` names:
  // with 10:00:05, work at 10:00:05.999 still counts, and work at 10:00:06 doesn't.
  const [start, end] = [parseTime(StartTime) ?? -Infinity, (parseTime(EndTime) ?? Infinity) + 1000]
  const work = new Map<string, Partial<Record<Count, Set<string>>>>()
  for (const count of counts) {
    for (const { key, account, project, time } of counted[count](store)) {
      // Work on other projects, without an account or without a usable time becomes null here and
      // is skipped.
      const moment = project === ProID && account ? parseTime(time) : null
      if (moment === null || moment < start || moment >= end) continue
      const own = work.get(String(account)) ?? {}
      work.set(String(account), own)
      ;(own[count] ??= new Set()).add(key)
    }
  }
  return work
}

/**
 * The workload of the people on a project who belong to the requested types of organisations. Includes people from
 * outside the project who have worked there.
 */
export function countStaffWorkload(call: SignedCall<WorkloadFilter>): StaffWork[] {
  const {
    store: { whole: store },
    asker: {
      organisation: { TopOrgID },
    },
    content,
  } = call
  const { ProID } = requireProject(call, content.ProID)
  const work = workOf(store, content)
  const people = new Map(
    findPeople(store, { TopOrgID, ProID, orgTypes: content.OrgType }).map(({ AccountID, OrgName }) => [
      AccountID,
      OrgName,
    ]),
  )
  // Adds outsiders only if they have work in the period, whereas people of the project are listed
  // even with zeros. Someone with several matching memberships keeps the first organisation found,
  // since `people` then contains the account.
  for (const { AccountID, OrgID } of store.table(memberships).where({ TopOrgID })) {
    const organisation = store.table(organisations).get(OrgID)
    if (!work.has(AccountID) || people.has(AccountID) || !organisation) continue
    if (content.OrgType.includes(organisation.OrgType)) people.set(AccountID, organisation.name)
  }
  return Array.from(people, ([AccountID, CompanyName]) => ({
    UserName: store.table(accounts).get(AccountID)?.UserName ?? '',
    CompanyName,
    ...(Object.fromEntries(counts.map((count) => [count, work.get(AccountID)?.[count]?.size ?? 0])) as Record<
      Count,
      number
    >),
  }))
}
