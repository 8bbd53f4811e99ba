import { createHash } from 'node:crypto'
import { defineTable } from '../store/table'

export { NO_ID } from '../../src/utils/noId'

/** Derives an id from a name, so that the sample records have the same ids on every machine. */
export function sampleId(name: string): string {
  const hash = createHash('sha256').update(name).digest('hex')
  return hash.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*/, '$1-$2-4$3-a$4-$5')
}

export const OrgType = { mainContractor: 1, owner: 3, supervisor: 4, subcontractor: 5 } as const
export type OrgType = (typeof OrgType)[keyof typeof OrgType]

/** A group, one of its regions, the office of one of its projects, or a firm that works for the group. */
export interface Organisation {
  id: string
  name: string
  /** The organisation above this one; `NO_ID` for groups and firms. */
  parentid: string
  /** The id of the group; for a firm, of the group that it works for. */
  TopOrgID: string
  OrgType: OrgType
  iscompany: boolean
  createtime: string
}

export interface Account {
  ID: string
  UserName: string
  Mobile: string
  HeadImg: string
  IsRealName: boolean
  AccountLevelEnum: number
  /** The letter under which people pickers list the name. */
  firstletter: string
  passwordHash: string
  /** The `saveLocalTime` of the request that has set the password; absent for the first password. */
  passwordResendKey?: string | number | null
}

/** The role of an account in an organisation. One account may have memberships in several groups. */
export interface Membership {
  MembershipID: string
  AccountID: string
  OrgID: string
  TopOrgID: string
  role: Role
  PostName: string
}

export type Role =
  'groupManager' | 'regionManager' | 'siteEngineer' | 'supervisor' | 'contractor' | 'subcontractor' | 'recordClerk'

export interface Project {
  ProID: string
  ProName: string
  SaleName: string
  OrgID: string
  AreaOrgID: string
  AreaOrgName: string
  RegionOrgID: string
  TopOrgID: string
  BuildStatus: string
  /** The larger project that this one is a part of, or else its own id. */
  ParentProID: string
  ParentProName: string
}

/** A contract section of a project. */
export interface PrimaryContractRange {
  PrimaryContractRangeID: string
  PrimaryContractRangeName: string
  ProID: string
  /** ID of the section's construction drawing; empty if there is none. */
  ProjectPicID: string
  CreateTime: string
}

export interface Building {
  BuildingID: string
  BuildingName: string
  ProjectID: string
  PrimaryContractRangeID: string
  FloorCount: number
  /** Flats may be sold once this floor is built. 1: the basement, 2: the ground floor. 0: no flats are for sale. */
  FloorForSale: number
  ObjIndex: number
  CreateTime: string
}

export interface BuildingUnit {
  BuildingUnitID: string
  BuildingID: string
  ProjectID: string
  UnitName: string
  CreateTime: string
}

export interface Floor {
  FloorID: string
  BuildingID: string
  ProjectID: string
  FloorName: string
  ObjIndex: number
  /** 1: a standard floor, neither basement nor roof. */
  IsStandrad: 0 | 1
  /** ID of the floor's drawing; `NO_ID` if there is none yet. */
  ProjectPicID: string
  FloorImg: string
}

export interface Room {
  RoomID: string
  FloorID: string
  BuildingUnitID: string
  BuildingID: string
  ProjectID: string
  RoomName: string
  BuildingName: string
  UnitName: string
  FloorName: string
  ObjIndex: number
  HouseTypePic: string
}

/** A firm that works on a project. */
export interface Contractor {
  ContractorsID: string
  ContractorsName: string
  OrgID: string
  ProID: string
  OrgType: OrgType
}

/** A person whose firm works on a project. */
export interface Participant {
  ParticipantsID: string
  AccountID: string
  ParticipantsName: string
  Phone: string
  headimg: string
  firstletter: string
  ContractorsID: string
  ProID: string
  OrgID: string
  OrgName: string
  OrgType: OrgType
  PostName: string
}

export const organisations = defineTable<Organisation>('organisation', 'id', 'server')
export const accounts = defineTable<Account>('account', 'ID', 'server')
export const memberships = defineTable<Membership>('membership', 'MembershipID', 'server')
export const projects = defineTable<Project>('project', 'ProID', 'server')
export const sections = defineTable<PrimaryContractRange>('section', 'PrimaryContractRangeID', { project: 'ProID' })
export const buildings = defineTable<Building>('building', 'BuildingID', { project: 'ProjectID' })
export const buildingUnits = defineTable<BuildingUnit>('buildingUnit', 'BuildingUnitID', { project: 'ProjectID' })
export const floors = defineTable<Floor>('floor', 'FloorID', { project: 'ProjectID' })
export const rooms = defineTable<Room>('room', 'RoomID', { project: 'ProjectID' })
export const contractors = defineTable<Contractor>('contractor', 'ContractorsID', { project: 'ProID' })
export const participants = defineTable<Participant>('participant', 'ParticipantsID', { project: 'ProID' })
