import { groupBy } from '@/utils'
import { NO_ID } from '@/utils/noId'
import type { SiteStatus } from './records'
import { ACCEPTANCE_STATUS, BY_FLOOR, BY_ROOM } from './rules'

const { WAITING, PASSED, REJECTED, VOID, NONE } = ACCEPTANCE_STATUS

type States = readonly SiteStatus[]

/** With slashes, times of one notation stand in the order of their texts. */
const timeOf = ({ UpdateTime }: SiteStatus) => (UpdateTime ?? '').replaceAll('-', '/').replace('T', ' ')

const newest = (states: States): SiteStatus | undefined =>
  states.reduce<SiteStatus | undefined>(
    (best, state) => (!best || timeOf(state) > timeOf(best) ? state : best),
    undefined,
  )

/** The rows that colour a floor: those of the unit, else those of the whole building. */
function floorRows(onFloor: States, unit: string): States {
  const ofUnit = onFloor.filter(({ BuildingUnitID }) => BuildingUnitID === unit)
  return ofUnit.length || unit === NO_ID ? ofUnit : onFloor.filter(({ BuildingUnitID }) => BuildingUnitID === NO_ID)
}

/** Looks up states by place, however many there are. */
export class SiteStates {
  private readonly byItem: Map<string, SiteStatus[]>
  /** Of each item that somebody has asked for. */
  private readonly places = new Map<string, Map<string, SiteStatus[]>>()

  constructor(states: States) {
    this.byItem = groupBy(states, ({ ProcessAcceptanceItemID }) => ProcessAcceptanceItemID)
  }

  private at(field: 'FloorID' | 'RoomID', item: string, id: string): States {
    const key = `${field} ${item}`
    const known = this.places.get(key) ?? groupBy(this.byItem.get(item) ?? [], (state) => state[field])
    this.places.set(key, known)
    return known.get(id) ?? []
  }

  /**
   * The state of a floor for an item that is chosen by floor. In a building without units that of any unit counts, as
   * the newest one.
   */
  ofFloor(item: string, FloorID: string, unit: string): number {
    const onFloor = this.at('FloorID', item, FloorID)
    return newest(unit === NO_ID ? onFloor : floorRows(onFloor, unit))?.Status ?? VOID
  }

  /** Whatever unit it names: where a building has a single one left, its rooms may name none, or one that is gone. */
  ofRoom(item: string, RoomID: string): number {
    return newest(this.at('RoomID', item, RoomID))?.Status ?? VOID
  }

  /** What colours a cell of the grid of floors and items, and the unit to which that belongs. */
  ofCell({ ProcessAcceptanceItemID: item, ProcessAcceptanceType }: GridItem, FloorID: string, place: GridPlace): Cell {
    // Some servers write it, and the status, as text.
    const type = Number(ProcessAcceptanceType)
    const onFloor = this.at('FloorID', item, FloorID)
    if (type === BY_FLOOR) {
      const row = newest(
        floorRows(
          onFloor.filter(({ RoomID }) => RoomID === NO_ID),
          place.unit,
        ),
      )
      return { status: row?.Status ?? NONE, unit: row?.BuildingUnitID ?? place.unit }
    }
    const inRooms = onFloor.filter(({ RoomID, BuildingUnitID }) => RoomID !== NO_ID && BuildingUnitID === place.unit)
    return { status: type === BY_ROOM ? statusOfRooms(inRooms, place.rooms) : NONE, unit: place.unit }
  }
}

export interface GridItem {
  ProcessAcceptanceItemID: string
  ProcessAcceptanceType: number
}

export interface GridPlace {
  unit: string
  /** How many rooms the floor has in this unit. */
  rooms: number
}

export interface Cell {
  status: number
  unit: string
}

function statusOfRooms(rows: States, rooms: number): number {
  const count = (status: number) => rows.filter(({ Status }) => Number(Status) === status).length
  if (count(REJECTED)) return REJECTED
  if (count(WAITING)) return WAITING
  return rooms > 0 && count(PASSED) === rooms ? PASSED : NONE
}
