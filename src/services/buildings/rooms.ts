import { byIndex, groupBy } from '@/utils'
import { NO_ID } from '@/utils/noId'
import type { BuildingUnit, Room } from '.'

/**
 * Which rooms of a floor belong to a building, or to one of its units. The rules differ where a building has a single
 * unit that its rooms don't name, or name another; each chooser keeps to its own.
 */
type RoomsOf = <Row extends Pick<Room, 'BuildingUnitID'>>(rooms: readonly Row[]) => Row[]

/** To accept and to measure: units share floors but not rooms, and a single unit has all of them. */
export const roomsUnlessShared =
  (BuildingUnitID: string, units: number): RoomsOf =>
  (rooms) =>
    rooms.filter((room) => units < 2 || room.BuildingUnitID === BuildingUnitID)

/** For problems and for side stations: those that name the unit; without one, those that name none. */
export const roomsOfUnit =
  (BuildingUnitID: string | null): RoomsOf =>
  (rooms) =>
    rooms.filter((room) => (room.BuildingUnitID || NO_ID) === (BuildingUnitID || NO_ID))

/** To filter by: the rooms of all units, one unit after the other; those of unknown units are left out. */
export function roomsOfKnownUnits(known: readonly Pick<BuildingUnit, 'BuildingUnitID' | 'ObjIndex'>[]): RoomsOf {
  const units = [NO_ID, ...byIndex(known).map(({ BuildingUnitID }) => BuildingUnitID)]
  return (rooms) => {
    const byUnit = groupBy(rooms, ({ BuildingUnitID }) => BuildingUnitID || NO_ID)
    return units.flatMap((unit) => byUnit.get(unit) ?? [])
  }
}
