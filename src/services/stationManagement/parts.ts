import { DBUtils } from '@/db'
import { type Building, type BuildingUnit, byUnitName } from '@/services/buildings'
import { groupBy, readTime } from '@/utils'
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

const byIndex = (one: { ObjIndex: number }, other: { ObjIndex: number }) => one.ObjIndex - other.ObjIndex
const timeOf = ({ CreateTime }: { CreateTime: string }) => readTime(CreateTime ?? '').getTime() || 0

export function partEntries(buildings: readonly Building[], units: readonly Unit[]): PartEntry[] {
  const unitsOf = groupBy([...units].sort(byUnitName), ({ BuildingID }) => BuildingID)
  return buildings.filter(({ FloorCount }) => FloorCount > 0).flatMap((building): PartEntry[] => {
    const { BuildingID, BuildingName, CreateTime } = building
    const own = unitsOf.get(BuildingID) ?? []
    const entry = { BuildingUnitName: BuildingName, BuildingID, BuildingName, BuildingUnitID: null, UnitName: null, CreateTime }
    if (!own.length) return [entry]
    if (own.length === 1) return [{ ...entry, BuildingUnitID: own[0]!.BuildingUnitID, UnitName: own[0]!.UnitName }]
    return own.map((unit) => ({
      ...entry, BuildingUnitName: `${BuildingName}-${unit.UnitName}`, BuildingUnitID: unit.BuildingUnitID,
      UnitName: unit.UnitName, CreateTime: unit.CreateTime,
    }))
  }).sort((one, other) => timeOf(one) - timeOf(other))
}

export async function readEntries(ProjectID: string): Promise<PartEntry[]> {
  const buildings = await DBUtils.sql.select<Building>('t_building', { ProjectID })
  const BuildingID = buildings.map((building) => building.BuildingID)
  const units = BuildingID.length ? await DBUtils.sql.select<Unit>('t_building_unit', { BuildingID }).catch(() => []) : []
  return partEntries(buildings, units)
}

/** Each floor with its rooms; of a building with several units, those of the chosen one. */
export async function readFloors(entry: PartEntry): Promise<(StationPart & { children: StationPart[] })[]> {
  const { BuildingID, BuildingName, UnitName } = entry
  const floors = await DBUtils.sql.select<Floor>('t_floor', { BuildingID }).catch(() => [])
  const FloorID = floors.map((floor) => floor.FloorID)
  const rooms = FloorID.length ? await DBUtils.sql.select<Room>('t_room', { FloorID }).catch(() => []) : []
  const isOwn = (room: Room) => (room.BuildingUnitID || NO_ID) === (entry.BuildingUnitID || NO_ID)
  const roomsOf = groupBy(rooms.filter(isOwn).sort(byIndex), (room) => room.FloorID)
  const place = { BuildingName, BuildingUnitID: entry.BuildingUnitID, UnitName }
  return floors.sort(byIndex).map((floor) => ({ ...floor, ...place, children: roomsOf.get(floor.FloorID) ?? [] }))
}
