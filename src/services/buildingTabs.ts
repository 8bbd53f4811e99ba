import { needNetwork } from '@/app/online'
import { NO_ID } from '@/utils/noId'
import {
  fetchBuildings,
  type Floor,
  floorsByBuilding,
  hasFloors,
  type ProjectBuildings,
  remainingPlaces,
  type Room,
  roomsByFloor,
  type Section,
  sectionsOf,
  storeBuildings,
} from './buildings'
import { roomsUnlessShared } from './buildings/rooms'
import { storedPlaces, storedRooms } from './buildings/stored'

const LINE = 'buildingTabs'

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

/** From the server; it keeps them on the phone. */
async function fetchParts(ProjectID: string): Promise<ProjectBuildings> {
  needNetwork()
  const parts = await fetchBuildings(ProjectID)
  await storeBuildings(parts)
  return remainingPlaces(parts)
}

function withRoomsOf(tab: BuildingTab, rooms: Map<string, Room[]>): BuildingTab {
  const childrenOf = ({ FloorID, BuildingUnitID, unitList }: TabFloor) =>
    roomsUnlessShared(BuildingUnitID, unitList)(rooms.get(FloorID) ?? []).map((room) => ({ ...room, unitList }))
  return { ...tab, floors: tab.floors.map((floor) => ({ ...floor, children: childrenOf(floor) })) }
}

function tabOf({ building, unit, units: unitList }: Section, floors: readonly Floor[]): BuildingTab {
  const { BuildingID, BuildingName } = building
  const place = {
    BuildingName,
    BuildingUnitID: unit?.BuildingUnitID ?? NO_ID,
    UnitName: unit?.UnitName ?? '',
    unitList,
  }
  return {
    BuildingUnitName: unitList > 1 ? `${BuildingName}-${place.UnitName}` : BuildingName,
    BuildingID,
    BuildingName,
    BuildingUnitID: place.BuildingUnitID,
    floors: floors.map((floor) => ({ ...floor, ...place, children: [] })),
  }
}

/** The buildings of a project, or their units, with their floors. */
function tabsWithoutRooms({ BuildingList, BuildingUnitList, FloorList }: Omit<ProjectBuildings, 'RoomList'>) {
  const floors = floorsByBuilding(FloorList)
  return sectionsOf(BuildingList.filter(hasFloors), BuildingUnitList).map((section) =>
    tabOf(section, floors.get(section.building.BuildingID) ?? []),
  )
}

/** The same with their rooms. */
export function buildingTabs(places: ProjectBuildings): BuildingTab[] {
  const rooms = roomsByFloor(places.RoomList)
  return tabsWithoutRooms(places).map((tab) => withRoomsOf(tab, rooms))
}

/** As the phone has them, or the server. Their rooms are read with `withRooms`, once somebody looks at the building. */
export async function projectTabs(ProjectID: string): Promise<BuildingTab[]> {
  const stored = await storedPlaces(ProjectID, LINE).catch(() => null)
  return stored ? tabsWithoutRooms(stored) : buildingTabs(await fetchParts(ProjectID))
}

export const withRooms = async (tab: BuildingTab) => withRoomsOf(tab, await storedRooms(tab.floors, LINE))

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
  return floors
    .filter(({ children }) => children.length)
    .map((floor) => ({
      title: `${floor.FloorName}层`,
      tiles: floor.children.map((room) => tile(room, room.RoomName)),
    }))
}
