import { NO_ID } from '../../utils/noId'
import { ACCEPTANCE_STATUS, ACCEPTANCE_TYPE_BY_FLOOR, ACCEPTANCE_TYPE_BY_ROOM } from '../processAcceptance/rules'

// Phone and sample server share this file: import nothing here that runs only on one of them.

/** The acceptance status of a process item in a room, or on a whole floor. */
export interface PlaceAcceptanceState {
  BuildingUnitID: string
  RoomID: string
  Status: number
}

interface Unit {
  /** Id of the unit; `NO_ID` if the building has no units. */
  unit: string
  /** How many rooms of the unit are on the floor. */
  rooms: number
}

const isPassed = ({ Status }: PlaceAcceptanceState) => Status === ACCEPTANCE_STATUS.PASSED

/**
 * Returns the state of the whole floor, or undefined if the floor hasn't passed. A state for the unit takes precedence
 * over one for the whole building.
 */
function ofFloor<State extends PlaceAcceptanceState>(states: readonly State[], unit: string) {
  const whole = states.filter(({ RoomID }) => RoomID === NO_ID)
  const found =
    whole.find(({ BuildingUnitID }) => BuildingUnitID === unit) ??
    whole.find(({ BuildingUnitID }) => BuildingUnitID === NO_ID)
  return found && isPassed(found) ? found : undefined
}

function ofRooms<State extends PlaceAcceptanceState>(states: readonly State[], { unit, rooms }: Unit) {
  const own = states.filter(({ BuildingUnitID }) => BuildingUnitID === unit)
  return rooms && own.filter(isPassed).length >= rooms ? own[0] : undefined
}

/**
 * Returns a state of a process item if the item is complete on a floor, otherwise undefined. `states`: all states of
 * this item on this floor, newest first.
 */
export function acceptanceStateIfFloorComplete<State extends PlaceAcceptanceState>(
  type: number,
  states: readonly State[],
  unit: Unit,
): State | undefined {
  if (type === ACCEPTANCE_TYPE_BY_FLOOR) return ofFloor(states, unit.unit)
  return type === ACCEPTANCE_TYPE_BY_ROOM ? ofRooms(states, unit) : undefined
}
