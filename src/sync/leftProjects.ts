import { shell } from '@shell'
import { DBUtils } from '@/db'
import { storedProjects } from '@/services/projects'
import type { SyncProject } from './area'
import { forgetDownloads } from './lastDownloads'

/** Base data by the group of its last downloads: the table, and the column that names the owner. */
const ofProjects = {
  PrimaryContractRangeList: ['t_segment', 'ProID'],
  ContractRangeList: ['t_unit', 'ProID'],
  BuildingList: ['t_building', 'ProjectID'],
  BuildingUnitList: ['t_building_unit', 'ProjectID'],
  FloorList: ['t_floor', 'ProjectID'],
  RoomList: ['t_room', 'ProjectID'],
  planPic: ['t_plan_pic', 'ProID'],
  ContractorsList: ['t_contractors', 'ProID'],
  ParticipantsList: ['t_participants', 'ProID'],
  report_point: ['t_report_point', 'ProjectID'],
} as const

const ofOrganisations = { AccountList: ['t_personnel_company', 'OrgID'] } as const

async function keepOnly(owners: readonly string[], data: Record<string, readonly [string, string]>) {
  // The times go first: should the phone stop in between, whoever comes back to a project gets all of it anew.
  forgetDownloads(Object.keys(data), (owner) => !owners.includes(owner))
  const marks = owners.map(() => '?').join()
  const values = owners.map(DBUtils.jSDataToDatabaseData)
  const results = await shell.database.run(Object.values(data).map(([table, column]) =>
    ({ sql: `DELETE FROM ${table} WHERE ${column} NOT IN (${marks})`, values })), { each: true })
  const failure = results.find(({ error }) => error && !/no such (table|column)/.test(error.message))
  if (failure) throw new Error(failure.error!.message)
}

/** Removes the base data of projects to which the user no longer belongs. Their own work there stays. */
export async function forgetLeftProjects(projects: readonly SyncProject[]): Promise<void> {
  const present: SyncProject[] = [...projects, ...await storedProjects()]
  await keepOnly(present.map(({ ProID }) => ProID), ofProjects)
  await keepOnly(present.map(({ OrgID }) => OrgID), ofOrganisations)
}
