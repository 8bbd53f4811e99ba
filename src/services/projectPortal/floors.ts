import { NO_ID } from '../../utils/noId'
import { ACCEPTANCE_STATUS, BY_FLOOR, BY_ROOM } from '../processAcceptance/rules'

/** What the phone and the sample server both go by: nothing here may need either of them. */

/** Where a process item stands at one place. */
export interface PlaceState {
  BuildingUnitID: string
  RoomID: string
  Status: number
}

interface Unit {
  /** `NO_ID`: the building isn't divided. */
  unit: string
  /** How many rooms the floor has in it. */
  rooms: number
}

const isPassed = ({ Status }: PlaceState) => Number(Status) === ACCEPTANCE_STATUS.PASSED

/** What was accepted for the whole floor: for the unit, else for all of them. */
function ofFloor<State extends PlaceState>(states: readonly State[], unit: string) {
  const whole = states.filter(({ RoomID }) => RoomID === NO_ID)
  const found =
    whole.find(({ BuildingUnitID }) => BuildingUnitID === unit) ??
    whole.find(({ BuildingUnitID }) => BuildingUnitID === NO_ID)
  return found && isPassed(found) ? found : undefined
}

function ofRooms<State extends PlaceState>(states: readonly State[], { unit, rooms }: Unit) {
  const own = states.filter(({ BuildingUnitID }) => BuildingUnitID === unit)
  return rooms && own.filter(isPassed).length >= rooms ? own[0] : undefined
}

/**
 * The state that stands for a process item on a floor where it is complete; `states` are all that there are of this item
 * on this floor, the newest first.
 */
export function completeOn<State extends PlaceState>(
  type: number,
  states: readonly State[],
  unit: Unit,
): State | undefined {
  if (type === BY_FLOOR) return ofFloor(states, unit.unit)
  return type === BY_ROOM ? ofRooms(states, unit) : undefined
}
