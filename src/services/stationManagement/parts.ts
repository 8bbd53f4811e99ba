import { type Building, type BuildingUnit, hasFloors, type Room, sectionsOf } from '@/services/buildings'
import { roomsOfUnit } from '@/services/buildings/rooms'
import { storedBuildings, storedFloors, storedRooms, storedUnits } from '@/services/buildings/stored'
import { byIndex, byTime } from '@/utils'

type Unit = BuildingUnit & { CreateTime: string }

/** A building, or one of its units where it has several. */
export interface PartEntry {
  /** What the entry says. */
  BuildingUnitName: string
  BuildingID: string
  BuildingName: string
  BuildingUnitID: string | null
  UnitName: string | null
  CreateTime: string
}

/** A floor or a room, as the phone keeps it, with the names of its place. */
export interface StationPart {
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
  children?: StationPart[]
}

/** The oldest first, be it a building or a unit. */
export const partEntries = (
  buildings: readonly Building[],
  units: readonly Unit[],
  everyBuilding = false,
): PartEntry[] =>
  byTime(
    sectionsOf(everyBuilding ? buildings : buildings.filter(hasFloors), units).map(
      ({ building, unit, units: count }) => ({
        BuildingUnitName: count > 1 ? `${building.BuildingName}-${unit!.UnitName}` : building.BuildingName,
        BuildingID: building.BuildingID,
        BuildingName: building.BuildingName,
        BuildingUnitID: unit?.BuildingUnitID ?? null,
        UnitName: unit?.UnitName ?? null,
        CreateTime: count > 1 ? unit!.CreateTime : building.CreateTime,
      }),
    ),
  )

export async function readEntries(ProjectID: string, everyBuilding = false): Promise<PartEntry[]> {
  const buildings = await storedBuildings(ProjectID)
  const BuildingID = buildings.map((building) => building.BuildingID)
  const units = BuildingID.length ? await storedUnits<Unit>({ BuildingID }).catch(() => []) : []
  return partEntries(buildings, units, everyBuilding)
}

/** Each floor with its rooms; of a building with several units, those of the chosen one. */
export async function readFloors(entry: PartEntry): Promise<(StationPart & { children: StationPart[] })[]> {
  const { BuildingID, BuildingName, BuildingUnitID, UnitName } = entry
  const floors = await storedFloors({ BuildingID }).catch(() => [])
  const rooms = await storedRooms<Room & StationPart>(floors)
  const own = roomsOfUnit(BuildingUnitID)
  return byIndex(floors).map((floor) => ({
    ...floor,
    BuildingName,
    BuildingUnitID,
    UnitName,
    children: own(rooms.get(floor.FloorID) ?? []),
  }))
}
