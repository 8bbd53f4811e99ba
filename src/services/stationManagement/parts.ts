import { DBUtils } from '@/db'
import { type Building, type BuildingUnit, hasFloors, roomsByFloor, sectionsOf } from '@/services/buildings'
import { byIndex, byTime } from '@/utils'
import { NO_ID } from '@/utils/noId'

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

type Floor = Pick<StationPart, 'FloorID' | 'BuildingID' | 'FloorName' | 'FloorImg'> & { ObjIndex: number }
type Room = StationPart & { RoomID: string; RoomName: string; ObjIndex: number }

/** The oldest first, be it a building or a unit. */
export const partEntries = (buildings: readonly Building[], units: readonly Unit[], everyBuilding = false): PartEntry[] =>
  byTime(sectionsOf(everyBuilding ? buildings : buildings.filter(hasFloors), units).map(({ building, unit, units: count }) => ({
    BuildingUnitName: count > 1 ? `${building.BuildingName}-${unit!.UnitName}` : building.BuildingName,
    BuildingID: building.BuildingID, BuildingName: building.BuildingName, BuildingUnitID: unit?.BuildingUnitID ?? null,
    UnitName: unit?.UnitName ?? null, CreateTime: count > 1 ? unit!.CreateTime : building.CreateTime,
  })))

export async function readEntries(ProjectID: string, everyBuilding = false): Promise<PartEntry[]> {
  const buildings = await DBUtils.sql.select<Building>('t_building', { ProjectID })
  const BuildingID = buildings.map((building) => building.BuildingID)
  const units = BuildingID.length ? await DBUtils.sql.select<Unit>('t_building_unit', { BuildingID }).catch(() => []) : []
  return partEntries(buildings, units, everyBuilding)
}

/** Each floor with its rooms; of a building with several units, those of the chosen one. */
export async function readFloors(entry: PartEntry): Promise<(StationPart & { children: StationPart[] })[]> {
  const { BuildingID, BuildingName, UnitName } = entry
  const floors = await DBUtils.sql.select<Floor>('t_floor', { BuildingID }).catch(() => [])
  const FloorID = floors.map((floor) => floor.FloorID)
  const rooms = FloorID.length ? await DBUtils.sql.select<Room>('t_room', { FloorID }).catch(() => []) : []
  const isOwn = (room: Room) => (room.BuildingUnitID || NO_ID) === (entry.BuildingUnitID || NO_ID)
  const roomsOf = roomsByFloor(rooms.filter(isOwn))
  const place = { BuildingName, BuildingUnitID: entry.BuildingUnitID, UnitName }
  return byIndex(floors).map((floor) => ({ ...floor, ...place, children: roomsOf.get(floor.FloorID) ?? [] }))
}
