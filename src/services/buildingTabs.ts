import { throwIfOffline } from '@/app/online'
import { NO_ID } from '@/utils/noId'
import {
  fetchBuildings,
  type Floor,
  floorsByBuilding,
  hasFloors,
  type ProjectBuildings,
  withoutDeletedPlaces,
  type Room,
  roomsByFloor,
  type BuildingSection,
  buildingSections,
  storeBuildings,
} from './buildings'
import { createRoomFilterIfSeveralUnits } from './buildings/rooms'
import { storedPlacesWithoutRooms, storedRoomsByFloor } from './buildings/stored'

const LOG_LABEL = 'buildingTabs'

export interface TabRoom extends Room {
  /** Not a list, but the number of units of the building. */
  unitList: number
}

export interface TabFloor extends Floor {
  BuildingName: string
  BuildingUnitID: string
  UnitName: string
  unitList: number
  children: TabRoom[]
}

/** A tab of the place chooser: a building or, if the building has units, one of them. */
export interface BuildingTab {
  /** The label of the tab. */
  BuildingUnitName: string
  BuildingID: string
  BuildingName: string
  BuildingUnitID: string
  floors: TabFloor[]
}

/** Fetches the places of a project from the server, and stores them on the phone. Throws without a network. */
async function fetchParts(ProjectID: string): Promise<ProjectBuildings> {
  throwIfOffline()
  const parts = await fetchBuildings(ProjectID)
  await storeBuildings(parts)
  return withoutDeletedPlaces(parts)
}

function withRoomsOf(tab: BuildingTab, rooms: Map<string, Room[]>): BuildingTab {
  const childrenOf = ({ FloorID, BuildingUnitID, unitList }: TabFloor) =>
    createRoomFilterIfSeveralUnits(
      BuildingUnitID,
      unitList,
    )(rooms.get(FloorID) ?? []).map((room) => ({ ...room, unitList }))
  return { ...tab, floors: tab.floors.map((floor) => ({ ...floor, children: childrenOf(floor) })) }
}

function tabOf({ building, unit, unitCount: unitList }: BuildingSection, floors: readonly Floor[]): BuildingTab {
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

/** Creates a tab for each building or unit, with its floors but without their rooms. */
function tabsWithoutRooms({ BuildingList, BuildingUnitList, FloorList }: Omit<ProjectBuildings, 'RoomList'>) {
  const floors = floorsByBuilding(FloorList)
  return buildingSections(BuildingList.filter(hasFloors), BuildingUnitList).map((section) =>
    tabOf(section, floors.get(section.building.BuildingID) ?? []),
  )
}

/** Creates a tab for each building or unit, with its floors and their rooms. */
export function createBuildingTabs(places: ProjectBuildings): BuildingTab[] {
  const rooms = roomsByFloor(places.RoomList)
  return tabsWithoutRooms(places).map((tab) => withRoomsOf(tab, rooms))
}

/**
 * Reads the tabs of a project from the phone, without rooms: `loadRoomsOfTab` adds them when the user opens a tab. If
 * the buildings can't be read or their floors are missing, fetches all places from the server.
 */
export async function loadBuildingTabs(ProjectID: string): Promise<BuildingTab[]> {
  const stored = await storedPlacesWithoutRooms(ProjectID, LOG_LABEL).catch(() => null)
  return stored ? tabsWithoutRooms(stored) : createBuildingTabs(await fetchParts(ProjectID))
}

export const loadRoomsOfTab = async (tab: BuildingTab) =>
  withRoomsOf(tab, await storedRoomsByFloor(tab.floors, LOG_LABEL))

export type FloorOrRoom = TabFloor | TabRoom

/** A button in the grid where users choose a floor or a room. */
export interface PlaceTile<Place = FloorOrRoom> {
  /** Unique in the grid. The id of a floor is not: the units of a building share their floors. */
  key: string
  label: string
  part: Place
}

export interface PlaceTileGroup<Place = FloorOrRoom> {
  /** The floor to which the rooms in `tiles` belong. Absent if the tiles are floors. */
  title?: string
  tiles: PlaceTile<Place>[]
}

export const isTabRoom = (part: FloorOrRoom): part is TabRoom => 'RoomID' in part && Boolean(part.RoomID)
export const idOfFloorOrRoom = (part: FloorOrRoom) => (isTabRoom(part) ? part.RoomID : part.FloorID)

/** Returns one group with the floors of a tab or, with `byRoom`, a group of rooms for each floor that has some. */
export function createTileGroups({ BuildingUnitID, floors }: BuildingTab, byRoom: boolean): PlaceTileGroup[] {
  const tile = (part: FloorOrRoom, label: string): PlaceTile => ({
    key: `${BuildingUnitID} ${idOfFloorOrRoom(part)}`,
    label,
    part,
  })
  if (!byRoom) return [{ tiles: floors.map((floor) => tile(floor, `${floor.FloorName}层`)) }]
  return floors
    .filter(({ children }) => children.length)
    .map((floor) => ({
      title: `${floor.FloorName}层`,
      tiles: floor.children.map((room) => tile(room, room.RoomName)),
    }))
}
