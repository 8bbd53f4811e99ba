import { DBUtils } from '@/db'
import { logAndReturn } from '@/utils'
import {
  type Building,
  type BuildingUnit,
  type Floor,
  hasFloors,
  type ProjectBuildings,
  type Room,
  roomsByFloor,
} from '.'

/** A condition for all rows of a project, or of some buildings. */
type Within = { ProjectID: string } | { BuildingID: string | readonly string[] | undefined }

export const storedBuildings = (ProjectID: string) => DBUtils.sql.select<Building>('t_building', { ProjectID })
export const storedUnits = <Row = BuildingUnit>(within: Within) => DBUtils.sql.select<Row>('t_building_unit', within)
export const storedFloors = <Row = Floor>(within: Within) => DBUtils.sql.select<Row>('t_floor', within)

/** For `.catch()`: returns an empty list, and logs the error if there is a log label. */
const none = (logLabel?: string) => (logLabel ? logAndReturn(logLabel, []) : () => [])

/**
 * Reads the buildings, units and floors of a project. Throws if the buildings can't be read, or if their floors are
 * missing because a synchronisation was interrupted. Other tables that can't be read count as empty.
 */
export async function storedPlacesWithoutRooms(
  ProjectID: string,
  logLabel: string,
): Promise<Omit<ProjectBuildings, 'RoomList'>> {
  const [BuildingList, BuildingUnitList, FloorList] = await Promise.all([
    storedBuildings(ProjectID),
    storedUnits({ ProjectID }).catch(none(logLabel)),
    storedFloors({ ProjectID }).catch(none(logLabel)),
  ])
  if (!FloorList.length && BuildingList.some(hasFloors)) throw new Error(`no floors in ${ProjectID}`)
  return { BuildingList, BuildingUnitList, FloorList }
}

/** Reads the rooms of some floors, grouped by floor. A large site has too many rooms to read all of them. */
export async function storedRoomsByFloor<Row extends Room = Room>(
  floors: readonly { FloorID?: string }[],
  logLabel?: string,
) {
  const FloorID = floors.map((floor) => floor.FloorID)
  return roomsByFloor(FloorID.length ? await DBUtils.sql.select<Row>('t_room', { FloorID }).catch(none(logLabel)) : [])
}
