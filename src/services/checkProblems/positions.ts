import { shallowReactive } from 'vue'
import { needNetwork } from '@/app/online'
import {
  type Building,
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
} from '@/services/buildings'
import { roomsOfUnit } from '@/services/buildings/rooms'
import { storedPlaces, storedRooms } from '@/services/buildings/stored'
import { logged, type TreeNode } from '@/utils'
import { NO_ID } from '@/utils/noId'
import { withUnit } from './places'

const LOG_LABEL = 'storedPositions'

/** A place to choose: a building or one of its units, a floor, or a room. Floors and rooms name the unit above them. */
export interface Position extends Partial<Building & Floor & Room> {
  BuildingID: string
  BuildingName: string
  BuildingUnitID: string
  UnitName: string
}

export type PositionNode = TreeNode<Position>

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

function topOf({ building, unit, units }: Section): Entry {
  const { BuildingName } = building
  const UnitName = unit?.UnitName ?? ''
  return {
    title: units > 1 ? BuildingName + withUnit(UnitName, '单元') : BuildingName,
    obj: { ...building, BuildingUnitID: unit?.BuildingUnitID ?? NO_ID, UnitName },
  }
}

const floorEntry = (floor: Floor, top: Position): Entry => ({
  title: withUnit(floor.FloorName, '层'),
  obj: { ...floor, ...placeOf(top) },
})

const nodesOf = (entries: readonly Entry[] = [], path = ''): PositionNode[] =>
  entries.map((entry, count) =>
    // Reactive: the rooms of a floor are added later, and must then appear.
    shallowReactive({ ...entry, index: path + String(count), children: nodesOf(entry.children, `${path}${count}-`) }),
  )

/** Buildings, or their units, with their floors below them, but without rooms. */
export function positionTree({
  BuildingList,
  BuildingUnitList,
  FloorList,
}: Omit<ProjectBuildings, 'RoomList'>): PositionNode[] {
  const floors = floorsByBuilding(FloorList)
  return nodesOf(
    sectionsOf(BuildingList.filter(hasFloors), BuildingUnitList)
      .map(topOf)
      .map((top) => ({ ...top, children: floors.get(top.obj.BuildingID)?.map((floor) => floorEntry(floor, top.obj)) })),
  )
}

/** Adds the rooms of a building, or of one of its units, below their floors. */
export function addRooms({ obj: top, children: floors }: PositionNode, rooms: Map<string, Room[]>) {
  for (const floor of floors) {
    const { FloorID, FloorName } = floor.obj
    floor.children = nodesOf(
      roomsOfUnit(top.BuildingUnitID)(rooms.get(FloorID!) ?? []).map((room) => ({
        title: room.RoomName,
        obj: { ...room, ...placeOf(top), FloorName },
      })),
      `${floor.index}-`,
    )
  }
}

export interface ProjectPositions {
  tree: PositionNode[]
  /** Adds the rooms of a building, or of one of its units, to the tree. */
  open(top: PositionNode): Promise<void>
}

async function fetchedPositions(ProjectID: string): Promise<ProjectPositions> {
  needNetwork()
  const answer = await fetchBuildings(ProjectID)
  // Not awaited: the user can choose before the places are stored.
  void storeBuildings(answer).catch(logged('fetchedPositions'))
  const places = remainingPlaces(answer)
  const rooms = roomsByFloor(places.RoomList)
  return { tree: positionTree(places), open: async (top) => addRooms(top, rooms) }
}

/** Reads the places of a project from the phone. If they aren't there, downloads and stores them. */
export async function projectPositions(ProjectID: string): Promise<ProjectPositions> {
  const stored = await storedPlaces(ProjectID, LOG_LABEL).catch(logged(LOG_LABEL, null))
  if (!stored?.BuildingList.length) return fetchedPositions(ProjectID)
  return {
    tree: positionTree(stored),
    open: async (top) =>
      addRooms(
        top,
        await storedRooms(
          top.children.map(({ obj }) => obj),
          LOG_LABEL,
        ),
      ),
  }
}
