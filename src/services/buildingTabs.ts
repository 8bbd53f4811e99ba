import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { groupBy, readTime, Utils } from '@/utils'
import { NO_ID } from '@/utils/noId'
import {
  type Building, type BuildingUnit, byUnitName, fetchBuildings, type Floor, type ProjectBuildings, type Room, storeBuildings,
} from './buildings'

export interface TabRoom extends Room {
  /** How many units the building has. */
  unitList: number
}

export interface TabFloor extends Floor {
  BuildingName: string
  BuildingUnitID: string
  UnitName: string
  unitList: number
  children: TabRoom[]
}

/** A building, or one of its units where it has several. */
export interface BuildingTab {
  /** What the tab says. */
  BuildingUnitName: string
  BuildingID: string
  BuildingName: string
  BuildingUnitID: string
  floors: TabFloor[]
}

const NOTHING: ProjectBuildings = { BuildingList: [], BuildingUnitList: [], FloorList: [], RoomList: [] }

async function fetchParts(ProjectID: string): Promise<ProjectBuildings> {
  if (EventUtil.NETWORK.NOW === EventUtil.NETWORK.OFFLINE) return NOTHING
  const parts = await fetchBuildings(ProjectID)
  await storeBuildings(parts)
  return parts
}

const logged = (error: unknown) => {
  Utils.showErrorTips(error, 'buildingTabs')
  return []
}

/** From the phone; where its buildings can't be read, from the server. */
async function readParts(ProjectID: string): Promise<ProjectBuildings> {
  const read = <Row>(table: string) => DBUtils.sql.select<Row>(table, { ProjectID })
  const buildings = await read<Building>('t_building').catch(() => null)
  if (!buildings) return fetchParts(ProjectID)
  const [BuildingUnitList, FloorList, RoomList] = await Promise.all([
    read<BuildingUnit>('t_building_unit').catch(logged), read<Floor>('t_floor').catch(logged),
    read<Room>('t_room').catch(logged),
  ])
  return { BuildingList: buildings, BuildingUnitList, FloorList, RoomList }
}

const byIndex = (one: { ObjIndex: number }, other: { ObjIndex: number }) => one.ObjIndex - other.ObjIndex

/**
 * The buildings of a project, or their units, with their floors and rooms, in the order in which they stand on site.
 * Most pages leave out those that count no floors.
 */
export function buildingTabs(
  { BuildingList, BuildingUnitList, FloorList, RoomList }: ProjectBuildings, everyBuilding = false,
): BuildingTab[] {
  const unitsOf = groupBy([...BuildingUnitList].sort(byUnitName), ({ BuildingID }) => BuildingID)
  const floorsOf = groupBy([...FloorList].sort(byIndex), ({ BuildingID }) => BuildingID)
  const roomsOf = groupBy([...RoomList].sort(byIndex), ({ FloorID }) => FloorID)

  function tabOf(building: Building, unitList: number, unit?: BuildingUnit): BuildingTab {
    const { BuildingID, BuildingName } = building
    const place = { BuildingName, BuildingUnitID: unit?.BuildingUnitID ?? NO_ID, UnitName: unit?.UnitName ?? '', unitList }
    const isOwn = (room: { BuildingUnitID: string }) => unitList < 2 || room.BuildingUnitID === place.BuildingUnitID
    const floors = (floorsOf.get(BuildingID) ?? []).map((floor) => ({
      ...floor, ...place,
      children: (roomsOf.get(floor.FloorID) ?? []).filter(isOwn).map((room) => ({ ...room, unitList })),
    }))
    const BuildingUnitName = unitList > 1 ? `${BuildingName}-${place.UnitName}` : BuildingName
    return { BuildingUnitName, BuildingID, BuildingName, BuildingUnitID: place.BuildingUnitID, floors }
  }

  return BuildingList.filter(({ FloorCount }) => everyBuilding || FloorCount > 0)
    .sort((one, other) => readTime(one.CreateTime).getTime() - readTime(other.CreateTime).getTime())
    .flatMap((building) => {
      const units = unitsOf.get(building.BuildingID) ?? []
      return units.length > 1
        ? units.map((unit) => tabOf(building, units.length, unit))
        : [tabOf(building, units.length, units[0])]
    })
}

export const projectTabs = async (ProjectID: string, everyBuilding = false) =>
  buildingTabs(await readParts(ProjectID), everyBuilding)

export type Part = TabFloor | TabRoom

/** A tile of the chooser. */
export interface Tile<Place = Part> {
  /** Unlike all others, since the units of a building share their floors. */
  key: string
  label: string
  part: Place
}

export interface TileGroup<Place = Part> {
  /** The floor, where its rooms are chosen. */
  title?: string
  tiles: Tile<Place>[]
}

export const isRoom = (part: Part): part is TabRoom => 'RoomID' in part && Boolean(part.RoomID)
export const idOfPart = (part: Part) => (isRoom(part) ? part.RoomID : part.FloorID)

/** The floors of a tab, or the rooms of each floor that has some. */
export function tilesOf({ BuildingUnitID, floors }: BuildingTab, byRoom: boolean): TileGroup[] {
  const tile = (part: Part, label: string): Tile => ({ key: `${BuildingUnitID} ${idOfPart(part)}`, label, part })
  if (!byRoom) return [{ tiles: floors.map((floor) => tile(floor, `${floor.FloorName}层`)) }]
  return floors.filter(({ children }) => children.length).map((floor) => ({
    title: `${floor.FloorName}层`, tiles: floor.children.map((room) => tile(room, room.RoomName)),
  }))
}
