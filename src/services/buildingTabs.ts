import { isOffline } from '@/app/online'
import { DBUtils } from '@/db'
import { Utils } from '@/utils'
import { NO_ID } from '@/utils/noId'
import {
  type Building, type BuildingUnit, fetchBuildings, type Floor, floorsByBuilding, hasFloors, type ProjectBuildings,
  remainingPlaces, type Room, roomsByFloor, type Section, sectionsOf, storeBuildings,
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
  if (isOffline()) return NOTHING
  const parts = await fetchBuildings(ProjectID)
  await storeBuildings(parts)
  return remainingPlaces(parts)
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
  const [BuildingUnitList, FloorList] = await Promise.all([
    read<BuildingUnit>('t_building_unit').catch(logged), read<Floor>('t_floor').catch(logged),
  ])
  return { BuildingList: buildings, BuildingUnitList, FloorList, RoomList: [] }
}

/** Units share their floors, but not the rooms there. */
const roomsOf = ({ FloorID, BuildingUnitID, unitList }: TabFloor, rooms: Map<string, Room[]>): TabRoom[] =>
  (rooms.get(FloorID) ?? []).filter((room) => unitList < 2 || room.BuildingUnitID === BuildingUnitID)
    .map((room) => ({ ...room, unitList }))

const withRoomsOf = (tab: BuildingTab, rooms: Map<string, Room[]>): BuildingTab =>
  ({ ...tab, floors: tab.floors.map((floor) => ({ ...floor, children: roomsOf(floor, rooms) })) })

function tabOf({ building, unit, units: unitList }: Section, floors: readonly Floor[]): BuildingTab {
  const { BuildingID, BuildingName } = building
  const place = { BuildingName, BuildingUnitID: unit?.BuildingUnitID ?? NO_ID, UnitName: unit?.UnitName ?? '', unitList }
  return {
    BuildingUnitName: unitList > 1 ? `${BuildingName}-${place.UnitName}` : BuildingName,
    BuildingID, BuildingName, BuildingUnitID: place.BuildingUnitID,
    floors: floors.map((floor) => ({ ...floor, ...place, children: [] })),
  }
}

/** The buildings of a project, or their units, with their floors and rooms. */
export function buildingTabs({ BuildingList, BuildingUnitList, FloorList, RoomList }: ProjectBuildings): BuildingTab[] {
  const floors = floorsByBuilding(FloorList)
  const rooms = roomsByFloor(RoomList)
  return sectionsOf(BuildingList.filter(hasFloors), BuildingUnitList)
    .map((section) => withRoomsOf(tabOf(section, floors.get(section.building.BuildingID) ?? []), rooms))
}

/** The same as the phone has them. Their rooms are read with `withRooms`, once somebody looks at the building. */
export const projectTabs = async (ProjectID: string) => buildingTabs(await readParts(ProjectID))

export async function withRooms(tab: BuildingTab): Promise<BuildingTab> {
  const FloorID = tab.floors.map((floor) => floor.FloorID)
  const rooms = FloorID.length ? await DBUtils.sql.select<Room>('t_room', { FloorID }).catch(logged) : []
  return withRoomsOf(tab, roomsByFloor(rooms))
}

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
