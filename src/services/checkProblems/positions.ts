import { shallowReactive } from 'vue'
import { throwIfOffline } from '@/app/online'
import {
  type Building,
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
} from '@/services/buildings'
import { createRoomFilterForUnit } from '@/services/buildings/rooms'
import { storedPlacesWithoutRooms, storedRoomsByFloor } from '@/services/buildings/stored'
import { logAndReturn, type TreeNode } from '@/utils'
import { NO_ID } from '@/utils/noId'
import { nameWithSuffix } from './places'

const LOG_LABEL = 'storedPositions'

/** A place to choose: a building or one of its units, a floor, or a room. Floors and rooms name the unit above them. */
export interface Position extends Partial<Building & Floor & Room> {
  BuildingID: string
  BuildingName: string
  BuildingUnitID: string
  UnitName: string
}

export type BuildingPositionNode = TreeNode<Position>

const placeOf = ({ BuildingID, BuildingName, BuildingUnitID, UnitName }: Position) => ({
  BuildingID,
  BuildingName,
  BuildingUnitID,
  UnitName,
})

interface Entry {
  title: string
  obj: Position
  children?: Entry[]
}

function topOf({ building, unit, unitCount }: BuildingSection): Entry {
  const { BuildingName } = building
  const UnitName = unit?.UnitName ?? ''
  return {
    title: unitCount > 1 ? BuildingName + nameWithSuffix(UnitName, '单元') : BuildingName,
    obj: { ...building, BuildingUnitID: unit?.BuildingUnitID ?? NO_ID, UnitName },
  }
}

const floorEntry = (floor: Floor, top: Position): Entry => ({
  title: nameWithSuffix(floor.FloorName, '层'),
  obj: { ...floor, ...placeOf(top) },
})

const nodesOf = (entries: readonly Entry[] = [], path = ''): BuildingPositionNode[] =>
  entries.map((entry, count) =>
    // Reactive: the rooms of a floor are added later, and must then appear.
    shallowReactive({ ...entry, index: path + String(count), children: nodesOf(entry.children, `${path}${count}-`) }),
  )

/** Creates a tree of buildings, or of their units, with floors but without rooms. */
export function createBuildingFloorTree({
  BuildingList,
  BuildingUnitList,
  FloorList,
}: Omit<ProjectBuildings, 'RoomList'>): BuildingPositionNode[] {
  const floors = floorsByBuilding(FloorList)
  return nodesOf(
    buildingSections(BuildingList.filter(hasFloors), BuildingUnitList)
      .map(topOf)
      .map((top) => ({ ...top, children: floors.get(top.obj.BuildingID)?.map((floor) => floorEntry(floor, top.obj)) })),
  )
}

/** Adds the rooms of a building, or of one of its units, below their floors. */
export function addRoomsToFloors({ obj: top, children: floors }: BuildingPositionNode, rooms: Map<string, Room[]>) {
  for (const floor of floors) {
    const { FloorID, FloorName } = floor.obj
    floor.children = nodesOf(
      createRoomFilterForUnit(top.BuildingUnitID)(rooms.get(FloorID!) ?? []).map((room) => ({
        title: room.RoomName,
        obj: { ...room, ...placeOf(top), FloorName },
      })),
      `${floor.index}-`,
    )
  }
}

export interface ProjectPositions {
  tree: BuildingPositionNode[]
  /** Adds the rooms of a building, or of one of its units, to the tree. */
  loadRooms(top: BuildingPositionNode): Promise<void>
}

async function fetchedPositions(ProjectID: string): Promise<ProjectPositions> {
  throwIfOffline()
  const answer = await fetchBuildings(ProjectID)
  // Not awaited: the user can choose before the places are stored.
  void storeBuildings(answer).catch(logAndReturn('fetchedPositions'))
  const places = withoutDeletedPlaces(answer)
  const rooms = roomsByFloor(places.RoomList)
  return { tree: createBuildingFloorTree(places), loadRooms: async (top) => addRoomsToFloors(top, rooms) }
}

/** Reads the places of a project from the phone. If they aren't there, downloads and stores them. */
export async function readProjectPlaceTree(ProjectID: string): Promise<ProjectPositions> {
  const stored = await storedPlacesWithoutRooms(ProjectID, LOG_LABEL).catch(logAndReturn(LOG_LABEL, null))
  if (!stored?.BuildingList.length) return fetchedPositions(ProjectID)
  return {
    tree: createBuildingFloorTree(stored),
    loadRooms: async (top) =>
      addRoomsToFloors(
        top,
        await storedRoomsByFloor(
          top.children.map(({ obj }) => obj),
          LOG_LABEL,
        ),
      ),
  }
}
