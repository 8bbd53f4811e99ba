import { type Building, type BuildingUnit, hasFloors, type Room, buildingSections } from '@/services/buildings'
import { createRoomFilterForUnit } from '@/services/buildings/rooms'
import { storedBuildings, storedFloors, storedRoomsByFloor, storedUnits } from '@/services/buildings/stored'
import { sortedByObjIndex, sortedByCreateTime } from '@/utils'

type Unit = BuildingUnit & { CreateTime: string }

/** A building, or one of its units where it has several. */
export interface BuildingOrUnitEntry {
  /** Name of the entry: the building, and its unit if there are several. */
  BuildingUnitName: string
  BuildingID: string
  BuildingName: string
  BuildingUnitID: string | null
  UnitName: string | null
  CreateTime: string
}

/** A floor or room stored on the phone, with the names of its building and unit. */
export interface StationFloorOrRoom {
  BuildingID: string
  BuildingName: string
  BuildingUnitID: string | null
  UnitName: string | null
  FloorID: string
  FloorName: string
  FloorImg?: string | null
  RoomID?: string
  RoomName?: string
  HouseTypePic?: string | null
  /** The rooms of a floor. */
  children?: StationFloorOrRoom[]
}

/**
 * Lists buildings, or their units where there are several, the oldest first. With `everyBuilding` the list includes
 * buildings without floors.
 */
export const createBuildingEntries = (
  buildings: readonly Building[],
  units: readonly Unit[],
  everyBuilding = false,
): BuildingOrUnitEntry[] =>
  sortedByCreateTime(
    buildingSections(everyBuilding ? buildings : buildings.filter(hasFloors), units).map(
      ({ building, unit, unitCount: count }) => ({
        BuildingUnitName: count > 1 ? `${building.BuildingName}-${unit!.UnitName}` : building.BuildingName,
        BuildingID: building.BuildingID,
        BuildingName: building.BuildingName,
        BuildingUnitID: unit?.BuildingUnitID ?? null,
        UnitName: unit?.UnitName ?? null,
        CreateTime: count > 1 ? unit!.CreateTime : building.CreateTime,
      }),
    ),
  )

export async function readBuildingEntries(ProjectID: string, everyBuilding = false): Promise<BuildingOrUnitEntry[]> {
  const buildings = await storedBuildings(ProjectID)
  const BuildingID = buildings.map((building) => building.BuildingID)
  const units = BuildingID.length ? await storedUnits<Unit>({ BuildingID }).catch(() => []) : []
  return createBuildingEntries(buildings, units, everyBuilding)
}

/**
 * Reads the floors of a building, with the rooms of the entry's unit. If the entry has no unit: with the rooms without
 * a unit.
 */
export async function readStationFloorsWithRooms(
  entry: BuildingOrUnitEntry,
): Promise<(StationFloorOrRoom & { children: StationFloorOrRoom[] })[]> {
  const { BuildingID, BuildingName, BuildingUnitID, UnitName } = entry
  const floors = await storedFloors({ BuildingID }).catch(() => [])
  const rooms = await storedRoomsByFloor<Room & StationFloorOrRoom>(floors)
  const own = createRoomFilterForUnit(BuildingUnitID)
  return sortedByObjIndex(floors).map((floor) => ({
    ...floor,
    BuildingName,
    BuildingUnitID,
    UnitName,
    children: own(rooms.get(floor.FloorID) ?? []),
  }))
}
