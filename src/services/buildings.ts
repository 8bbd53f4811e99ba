import { action } from '@/app/request/actions'
import { storeChanges } from '@/sync/store'

export interface Building {
  BuildingID: string
  BuildingName: string
  FloorCount: number
  CreateTime: string
}

/** Some buildings are divided into them. */
export interface BuildingUnit {
  BuildingUnitID: string
  BuildingID: string
  UnitName: string
}

export interface Floor {
  FloorID: string
  BuildingID: string
  FloorName: string
  ObjIndex: number
  /** Its plan; the zero id says that there is none. */
  ProjectPicID?: string
  FloorImg?: string | null
}

export interface Room {
  RoomID: string
  FloorID: string
  BuildingUnitID: string
  RoomName: string
  ObjIndex: number
  HouseTypePic?: string | null
}

/** All places of a project. */
export interface ProjectBuildings {
  BuildingList: Building[]
  BuildingUnitList: BuildingUnit[]
  FloorList: Floor[]
  RoomList: Room[]
}

export const fetchBuildings = action<string, ProjectBuildings>('BuildingGetBuildingDetailList')

/** A building that stands on the phone stands there with all that belongs to it: it is stored last. */
const tables = [
  ['RoomList', 't_room', 'RoomID'],
  ['FloorList', 't_floor', 'FloorID'],
  ['BuildingUnitList', 't_building_unit', 'BuildingUnitID'],
  ['BuildingList', 't_building', 'BuildingID'],
] as const

export async function storeBuildings(fetched: ProjectBuildings): Promise<void> {
  for (const [list, table, key] of tables) await storeChanges(table, key)([...fetched[list]])
}

/** A name that is no number is equal to any other. */
export const byUnitName = (one: BuildingUnit, other: BuildingUnit) => Number(one.UnitName) - Number(other.UnitName) || 0
