import { groupBy } from '@/utils'
import { NO_ID } from '@/utils/noId'
import type { AcceptanceSiteStatus } from './records'
import { ACCEPTANCE_STATUS, ACCEPTANCE_TYPE_BY_FLOOR, ACCEPTANCE_TYPE_BY_ROOM } from './rules'

const { WAITING, PASSED, REJECTED, VOID, NONE } = ACCEPTANCE_STATUS

type States = readonly AcceptanceSiteStatus[]

/** The time as text in one notation (yyyy/MM/dd hh:mm:ss), so that times can be compared as texts. */
const timeOf = ({ UpdateTime }: AcceptanceSiteStatus) => (UpdateTime ?? '').replaceAll('-', '/').replace('T', ' ')

const newest = (states: States): AcceptanceSiteStatus | undefined =>
  states.reduce<AcceptanceSiteStatus | undefined>(
    (best, state) => (!best || timeOf(state) > timeOf(best) ? state : best),
    undefined,
  )

/** The states that count for a floor: those of the unit, or else those for the whole building. */
function floorRows(onFloor: States, unit: string): States {
  const ofUnit = onFloor.filter(({ BuildingUnitID }) => BuildingUnitID === unit)
  return ofUnit.length || unit === NO_ID ? ofUnit : onFloor.filter(({ BuildingUnitID }) => BuildingUnitID === NO_ID)
}

/** Finds the state of a floor or room. Uses indexes, since there may be very many states. */
export class AcceptanceSiteStates {
  private readonly byItem: Map<string, AcceptanceSiteStatus[]>
  /** States grouped by floor or room. The key is "FloorID" or "RoomID", followed by the id of the process item. */
  private readonly places = new Map<string, Map<string, AcceptanceSiteStatus[]>>()

  constructor(states: States) {
    this.byItem = groupBy(states, ({ ProcessAcceptanceItemID }) => ProcessAcceptanceItemID)
  }

  private at(field: 'FloorID' | 'RoomID', item: string, id: string): States {
    const key = `${field} ${item}`
    const statesById = this.places.get(key) ?? groupBy(this.byItem.get(item) ?? [], (state) => state[field])
    this.places.set(key, statesById)
    return statesById.get(id) ?? []
  }

  /**
   * The newest state of a floor, for an item that is accepted floor by floor; `VOID` if there is none. With the unit
   * `NO_ID` the states of all units count.
   */
  ofFloor(item: string, FloorID: string, unit: string): number {
    const onFloor = this.at('FloorID', item, FloorID)
    return newest(unit === NO_ID ? onFloor : floorRows(onFloor, unit))?.Status ?? VOID
  }

  /** The newest state of a room; `VOID` if there is none. Doesn't compare units, because some states have none. */
  ofRoom(item: string, RoomID: string): number {
    return newest(this.at('RoomID', item, RoomID))?.Status ?? VOID
  }

  /** The state that colours a cell in the grid of floors and items, and the unit to which this state belongs. */
  ofCell(
    { ProcessAcceptanceItemID: item, ProcessAcceptanceType }: AcceptanceGridItem,
    FloorID: string,
    place: AcceptanceGridPlace,
  ): AcceptanceGridCell {
    // Some servers send the type and the status as text.
    const type = Number(ProcessAcceptanceType)
    const onFloor = this.at('FloorID', item, FloorID)
    if (type === ACCEPTANCE_TYPE_BY_FLOOR) {
      const row = newest(
        floorRows(
          onFloor.filter(({ RoomID }) => RoomID === NO_ID),
          place.unit,
        ),
      )
      return { status: row?.Status ?? NONE, unit: row?.BuildingUnitID ?? place.unit }
    }
    const inRooms = onFloor.filter(({ RoomID, BuildingUnitID }) => RoomID !== NO_ID && BuildingUnitID === place.unit)
    return { status: type === ACCEPTANCE_TYPE_BY_ROOM ? statusOfRooms(inRooms, place.rooms) : NONE, unit: place.unit }
  }
}

export interface AcceptanceGridItem {
  ProcessAcceptanceItemID: string
  ProcessAcceptanceType: number
}

export interface AcceptanceGridPlace {
  unit: string
  /** How many rooms the floor has in this unit. */
  rooms: number
}

export interface AcceptanceGridCell {
  status: number
  unit: string
}

function statusOfRooms(rows: States, rooms: number): number {
  const count = (status: number) => rows.filter(({ Status }) => Number(Status) === status).length
  if (count(REJECTED)) return REJECTED
  if (count(WAITING)) return WAITING
  return rooms > 0 && count(PASSED) === rooms ? PASSED : NONE
}
