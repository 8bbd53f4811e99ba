import { action } from '@/app/request/actions'
import { askAhead } from '@/sync/ask'
import { storeChanges } from '@/sync/store'
import { byIndex, byTime, groupBy } from '@/utils'

/** An answer names deleted places, too, so that the phone forgets them. */
interface Place {
  IsDeleted?: boolean
}

export interface Building extends Place {
  BuildingID: string
  BuildingName: string
  FloorCount: number
  CreateTime: string
  ObjIndex?: number
}

/** Some buildings are divided into them. */
export interface BuildingUnit extends Place {
  BuildingUnitID: string
  BuildingID: string
  UnitName: string
  ObjIndex?: number
}

export interface Floor extends Place {
  FloorID: string
  BuildingID: string
  FloorName: string
  ObjIndex: number
  /** Its plan; the zero id says that there is none. */
  ProjectPicID?: string
  FloorImg?: string | null
}

export interface Room extends Place {
  RoomID: string
  FloorID: string
  BuildingUnitID: string
  RoomName: string
  /** Of its unit, where it has one. */
  UnitName?: string | null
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

/** Where a building has no units, or a project no rooms yet, the server may send no such list. */
type AnsweredBuildings = { [List in keyof ProjectBuildings]?: ProjectBuildings[List] | null }

const ACTION = 'BuildingGetBuildingDetailList'
const answeredBuildings = action<string, AnsweredBuildings | null>(ACTION)

/** `ahead`: nobody waits for them yet. */
export async function fetchBuildings(ProjectID: string, { ahead = false } = {}): Promise<ProjectBuildings> {
  const answer = ahead ? askAhead<AnsweredBuildings>(ACTION, ProjectID) : answeredBuildings(ProjectID)
  const { BuildingList, BuildingUnitList, FloorList, RoomList } = (await answer) ?? {}
  return {
    BuildingList: BuildingList ?? [],
    BuildingUnitList: BuildingUnitList ?? [],
    FloorList: FloorList ?? [],
    RoomList: RoomList ?? [],
  }
}

const isThere = ({ IsDeleted }: Place) => !IsDeleted

/** Those that can still be chosen. */
export const remainingPlaces = ({
  BuildingList,
  BuildingUnitList,
  FloorList,
  RoomList,
}: ProjectBuildings): ProjectBuildings => ({
  BuildingList: BuildingList.filter(isThere),
  BuildingUnitList: BuildingUnitList.filter(isThere),
  FloorList: FloorList.filter(isThere),
  RoomList: RoomList.filter(isThere),
})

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

/** A building, or one of its units where it has some. */
export interface Section<Unit extends BuildingUnit = BuildingUnit> {
  building: Building
  unit?: Unit
  /** How many units the building has. */
  units: number
}

/** A name that is no number is equal to any other. */
const byUnitName = (one: BuildingUnit, other: BuildingUnit) => Number(one.UnitName) - Number(other.UnitName) || 0

/** All that can be chosen in a project: its oldest building first, the units of each by their numbers. */
export function sectionsOf<Unit extends BuildingUnit>(
  buildings: readonly Building[],
  units: readonly Unit[],
): Section<Unit>[] {
  const unitsOf = groupBy([...units].sort(byUnitName), ({ BuildingID }) => BuildingID)
  return byTime(buildings).flatMap((building): Section<Unit>[] => {
    const own = unitsOf.get(building.BuildingID) ?? []
    return own.length ? own.map((unit) => ({ building, unit, units: own.length })) : [{ building, units: 0 }]
  })
}

/** Most pages leave out the others. */
export const hasFloors = ({ FloorCount }: Pick<Building, 'FloorCount'>) => FloorCount > 0

export const floorsByBuilding = <Row extends Pick<Floor, 'BuildingID' | 'ObjIndex'>>(floors: readonly Row[]) =>
  groupBy(byIndex(floors), ({ BuildingID }) => BuildingID)

export const roomsByFloor = <Row extends Pick<Room, 'FloorID' | 'ObjIndex'>>(rooms: readonly Row[]) =>
  groupBy(byIndex(rooms), ({ FloorID }) => FloorID)
