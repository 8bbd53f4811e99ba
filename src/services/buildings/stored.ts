import { DBUtils } from '@/db'
import { logged } from '@/utils'
import {
  type Building,
  type BuildingUnit,
  type Floor,
  hasFloors,
  type ProjectBuildings,
  type Room,
  roomsByFloor,
} from '.'

/** What lies in a project, or in some of its buildings. */
type Within = { ProjectID: string } | { BuildingID: string | readonly string[] | undefined }

export const storedBuildings = (ProjectID: string) => DBUtils.sql.select<Building>('t_building', { ProjectID })
export const storedUnits = <Row = BuildingUnit>(within: Within) => DBUtils.sql.select<Row>('t_building_unit', within)
export const storedFloors = <Row = Floor>(within: Within) => DBUtils.sql.select<Row>('t_floor', within)

/** What can't be read counts as empty, and is logged unless nobody names the line. */
const none = (line?: string) => (line ? logged(line, []) : () => [])

/**
 * Fails where the buildings can't be read, or a synchronisation was cut off before their floors came; other tables then count
 * as empty. Rooms are read by the building.
 */
export async function storedPlaces(ProjectID: string, line: string): Promise<Omit<ProjectBuildings, 'RoomList'>> {
  const [BuildingList, BuildingUnitList, FloorList] = await Promise.all([
    storedBuildings(ProjectID),
    storedUnits({ ProjectID }).catch(none(line)),
    storedFloors({ ProjectID }).catch(none(line)),
  ])
  if (!FloorList.length && BuildingList.some(hasFloors)) throw new Error(`no floors in ${ProjectID}`)
  return { BuildingList, BuildingUnitList, FloorList }
}

/** By floor. A large site has too many to read them all. */
export async function storedRooms<Row extends Room = Room>(floors: readonly { FloorID?: string }[], line?: string) {
  const FloorID = floors.map((floor) => floor.FloorID)
  return roomsByFloor(FloorID.length ? await DBUtils.sql.select<Row>('t_room', { FloorID }).catch(none(line)) : [])
}
