import { serverAction } from '@/app/request/actions'
import { requestListsInBackground } from '@/sync/ask'
import { createChangedRowsWriter } from '@/sync/store'
import { sortedByObjIndex, sortedByCreateTime, groupBy } from '@/utils'

/** A place as the server sends it. Deleted places are included, so that the phone removes them. */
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

/** A unit of a building. Some buildings have none. */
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
  /** Id of the floor's plan; `NO_ID` if there is none. */
  ProjectPicID?: string
  FloorImg?: string | null
}

export interface Room extends Place {
  RoomID: string
  FloorID: string
  BuildingUnitID: string
  RoomName: string
  /** Name of the unit to which the room belongs, if there is one. */
  UnitName?: string | null
  ObjIndex: number
  HouseTypePic?: string | null
}

/** The buildings of a project, with all their units, floors and rooms. */
export interface ProjectBuildings {
  BuildingList: Building[]
  BuildingUnitList: BuildingUnit[]
  FloorList: Floor[]
  RoomList: Room[]
}

/** The server may leave out lists that are empty, such as units or rooms. */
type AnsweredBuildings = { [List in keyof ProjectBuildings]?: ProjectBuildings[List] | null }

const ACTION = 'BuildingGetBuildingDetailList'
const answeredBuildings = serverAction<string, AnsweredBuildings | null>(ACTION)

/**
 * Fetches all places of a project. With `ahead`, reads the response only when the browser has time, and on a weak
 * network returns an earlier response, if there is one.
 */
export async function fetchBuildings(ProjectID: string, { ahead = false } = {}): Promise<ProjectBuildings> {
  const answer = ahead ? requestListsInBackground<AnsweredBuildings>(ACTION, ProjectID) : answeredBuildings(ProjectID)
  const { BuildingList, BuildingUnitList, FloorList, RoomList } = (await answer) ?? {}
  return {
    BuildingList: BuildingList ?? [],
    BuildingUnitList: BuildingUnitList ?? [],
    FloorList: FloorList ?? [],
    RoomList: RoomList ?? [],
  }
}

const isThere = ({ IsDeleted }: Place) => !IsDeleted

export const withoutDeletedPlaces = ({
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

/**
 * Tables in the order of storing. Buildings come last: once a building is stored, its units, floors and rooms are, too.
 */
const tables = [
  ['RoomList', 't_room', 'RoomID'],
  ['FloorList', 't_floor', 'FloorID'],
  ['BuildingUnitList', 't_building_unit', 'BuildingUnitID'],
  ['BuildingList', 't_building', 'BuildingID'],
] as const

export async function storeBuildings(fetched: ProjectBuildings): Promise<void> {
  for (const [list, table, key] of tables) await createChangedRowsWriter(table, key)([...fetched[list]])
}

/** A unit of a building, or the whole building if it has no units. */
export interface BuildingSection<Unit extends BuildingUnit = BuildingUnit> {
  building: Building
  unit?: Unit
  /** The number of units of the building. */
  unitCount: number
}

/** Sorts units by number. A unit whose name isn't a number counts as equal to all others. */
const byUnitName = (one: BuildingUnit, other: BuildingUnit) => Number(one.UnitName) - Number(other.UnitName) || 0

/**
 * Returns a section for each unit, and for each building without units. Sorts the buildings by age, oldest first, and
 * their units by number.
 */
export function buildingSections<Unit extends BuildingUnit>(
  buildings: readonly Building[],
  units: readonly Unit[],
): BuildingSection<Unit>[] {
  const unitsOf = groupBy([...units].sort(byUnitName), ({ BuildingID }) => BuildingID)
  return sortedByCreateTime(buildings).flatMap((building): BuildingSection<Unit>[] => {
    const own = unitsOf.get(building.BuildingID) ?? []
    return own.length ? own.map((unit) => ({ building, unit, unitCount: own.length })) : [{ building, unitCount: 0 }]
  })
}

export const hasFloors = ({ FloorCount }: Pick<Building, 'FloorCount'>) => FloorCount > 0

export const floorsByBuilding = <Row extends Pick<Floor, 'BuildingID' | 'ObjIndex'>>(floors: readonly Row[]) =>
  groupBy(sortedByObjIndex(floors), ({ BuildingID }) => BuildingID)

export const roomsByFloor = <Row extends Pick<Room, 'FloorID' | 'ObjIndex'>>(rooms: readonly Row[]) =>
  groupBy(sortedByObjIndex(rooms), ({ FloorID }) => FloorID)
