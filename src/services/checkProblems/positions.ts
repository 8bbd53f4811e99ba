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

const STORED = 'storedPositions'

/** A building or one of its units, a floor as it was reached through it, or a room, each with all its fields. */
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
    // Its rooms come later, and then show.
    shallowReactive({ ...entry, index: path + String(count), children: nodesOf(entry.children, `${path}${count}-`) }),
  )

/** Buildings, or their units, over their floors. */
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

/** Puts the rooms of a building, or of one of its units, below their floors. */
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
  /** Brings the rooms of a building. */
  open(top: PositionNode): Promise<void>
}

async function fetchedPositions(ProjectID: string): Promise<ProjectPositions> {
  needNetwork()
  const answer = await fetchBuildings(ProjectID)
  // Nobody has to wait for it.
  void storeBuildings(answer).catch(logged('fetchedPositions'))
  const places = remainingPlaces(answer)
  const rooms = roomsByFloor(places.RoomList)
  return { tree: positionTree(places), open: async (top) => addRooms(top, rooms) }
}

/** The places of a project, from the phone; a project that isn't there is fetched, and stays on the phone. */
export async function projectPositions(ProjectID: string): Promise<ProjectPositions> {
  const stored = await storedPlaces(ProjectID, STORED).catch(logged(STORED, null))
  if (!stored?.BuildingList.length) return fetchedPositions(ProjectID)
  return {
    tree: positionTree(stored),
    open: async (top) =>
      addRooms(
        top,
        await storedRooms(
          top.children.map(({ obj }) => obj),
          STORED,
        ),
      ),
  }
}
