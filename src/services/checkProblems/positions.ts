import { post } from '@/app/request'
import { DBUtils } from '@/db'
import { storeChanges } from '@/sync/store'
import { type TreeNode, Utils } from '@/utils'
import { byIndex, groupBy, NO_UNIT, timeOf } from './lists'
import { withUnit } from './places'

interface Building {
  BuildingID: string
  BuildingName: string
  FloorCount: number
  CreateTime: string
}

interface BuildingUnit {
  BuildingUnitID: string
  BuildingID: string
  UnitName: string
}

interface Floor {
  FloorID: string
  BuildingID: string
  FloorName: string
  ObjIndex: number
  FloorImg?: string | null
}

interface Room {
  RoomID: string
  FloorID: string
  BuildingUnitID: string
  RoomName: string
  ObjIndex: number
  HouseTypePic?: string | null
}

export interface ProjectPlaces {
  BuildingList: Building[]
  BuildingUnitList: BuildingUnit[]
  FloorList: Floor[]
  RoomList: Room[]
}

/** A building or one of its units, a floor as it was reached through it, or a room, each with all its fields. */
export interface Position extends Partial<Building & Floor & Room> {
  BuildingID: string
  BuildingName: string
  BuildingUnitID: string
  UnitName: string
}

export type PositionNode = TreeNode<Position>

const tables = [
  ['BuildingList', 't_building', 'BuildingID'],
  ['BuildingUnitList', 't_building_unit', 'BuildingUnitID'],
  ['FloorList', 't_floor', 'FloorID'],
  ['RoomList', 't_room', 'RoomID'],
] as const

async function storedPlaces(ProjectID: string): Promise<ProjectPlaces> {
  const lists = await Promise.all(tables.map(async ([list, table]) =>
    [list, await DBUtils.sql.select(table, { ProjectID })] as const))
  return Object.fromEntries(lists) as unknown as ProjectPlaces
}

async function fetchedPlaces(ProjectID: string): Promise<ProjectPlaces> {
  const { PostContent: places } = await post<ProjectPlaces>('BuildingGetBuildingDetailList', { PostContent: ProjectID })
  // Nobody has to wait until they stand on the phone.
  Promise.all(tables.map(([list, table, key]) => storeChanges(table, key)([...places[list]])))
    .catch((error: unknown) => Utils.showErrorTips(error, 'fetchedPlaces'))
  return places
}

const byNumber = (one: BuildingUnit, other: BuildingUnit) => Number(one.UnitName) - Number(other.UnitName) || 0

const placeOf = ({ BuildingID, BuildingName, BuildingUnitID, UnitName }: Position) =>
  ({ BuildingID, BuildingName, BuildingUnitID, UnitName })

/** A building stands once for each of its units. The phone's tables take a name like "2" for a number. */
function topsOf(building: Building, units: readonly BuildingUnit[] = []): { title: string; obj: Position }[] {
  const BuildingName = String(building.BuildingName)
  if (!units.length) return [{ title: BuildingName, obj: { ...building, BuildingName, BuildingUnitID: NO_UNIT, UnitName: '' } }]
  return units.map(({ BuildingUnitID, UnitName: name }) => {
    const UnitName = String(name)
    const title = units.length > 1 ? BuildingName + withUnit(UnitName, '单元') : BuildingName
    return { title, obj: { ...building, BuildingName, BuildingUnitID, UnitName } }
  })
}

/** Buildings, or their units, over the floors and rooms in which a problem can lie. */
export function positionTree({ BuildingList, BuildingUnitList, FloorList, RoomList }: ProjectPlaces): PositionNode[] {
  const units = groupBy([...BuildingUnitList].sort(byNumber), ({ BuildingID }) => BuildingID)
  const floors = groupBy([...FloorList].sort(byIndex), ({ BuildingID }) => BuildingID)
  const rooms = groupBy([...RoomList].sort(byIndex), (room) => `${room.FloorID} ${room.BuildingUnitID || NO_UNIT}`)

  function roomNode(room: Room, floor: Position, index: string): PositionNode {
    const title = String(room.RoomName)
    const obj = { ...room, ...placeOf(floor), FloorName: floor.FloorName, RoomName: title }
    return { title, index, children: [], obj }
  }

  function floorNode(floor: Floor, top: Position, index: string): PositionNode {
    const FloorName = String(floor.FloorName)
    const obj = { ...floor, ...placeOf(top), FloorName }
    const inside = rooms.get(`${floor.FloorID} ${top.BuildingUnitID}`) ?? []
    const children = inside.map((room, count) => roomNode(room, obj, `${index}-${count}`))
    return { title: withUnit(FloorName, '层'), index, children, obj }
  }

  return BuildingList.filter(({ FloorCount }) => FloorCount > 0)
    .sort((one, other) => timeOf(one.CreateTime).getTime() - timeOf(other.CreateTime).getTime())
    .flatMap((building) => topsOf(building, units.get(building.BuildingID)))
    .map(({ title, obj }, count) => {
      const own = floors.get(obj.BuildingID) ?? []
      return { title, obj, index: `${count}`, children: own.map((floor, place) => floorNode(floor, obj, `${count}-${place}`)) }
    })
}

/** The places of a project, from the phone; a project that isn't there is fetched, and stays on the phone. */
export async function projectPositions(ProjectID: string): Promise<PositionNode[]> {
  const stored = await storedPlaces(ProjectID)
  return positionTree(stored.BuildingList.length ? stored : await fetchedPlaces(ProjectID))
}
