import { sortedByObjIndex, groupBy } from '@/utils'
import { NO_ID } from '@/utils/noId'
import type { BuildingUnit, Room } from '.'

/**
 * Selects the rooms of a building or unit from the rooms of a floor. Pages use different functions for buildings with a
 * single unit, where a room can have no unit or a different one.
 */
type RoomsOf = <Row extends Pick<Room, 'BuildingUnitID'>>(rooms: readonly Row[]) => Row[]

/**
 * For acceptances and measurements: selects the rooms of a unit. If the building has only one unit, selects all rooms.
 */
export const createRoomFilterIfSeveralUnits =
  (BuildingUnitID: string, units: number): RoomsOf =>
  (rooms) =>
    rooms.filter((room) => units < 2 || room.BuildingUnitID === BuildingUnitID)

/**
 * For problems and side stations: selects the rooms of a unit or, if `BuildingUnitID` is empty, the rooms without a
 * unit.
 */
export const createRoomFilterForUnit =
  (BuildingUnitID: string | null): RoomsOf =>
  (rooms) =>
    rooms.filter((room) => (room.BuildingUnitID || NO_ID) === (BuildingUnitID || NO_ID))

/**
 * For filters: selects the rooms without a unit, then the rooms of each known unit. Leaves out rooms of unknown units.
 */
export function createRoomFilterForKnownUnits(
  units: readonly Pick<BuildingUnit, 'BuildingUnitID' | 'ObjIndex'>[],
): RoomsOf {
  const unitIds = [NO_ID, ...sortedByObjIndex(units).map(({ BuildingUnitID }) => BuildingUnitID)]
  return (rooms) => {
    const byUnit = groupBy(rooms, ({ BuildingUnitID }) => BuildingUnitID || NO_ID)
    return unitIds.flatMap((unit) => byUnit.get(unit) ?? [])
  }
}
