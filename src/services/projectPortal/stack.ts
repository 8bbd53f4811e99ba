import { sortedByObjIndex, groupBy } from '@/utils'
import { NO_ID } from '@/utils/noId'
import { sumCounts } from '@/utils/numbers'
import { acceptanceStateIfFloorComplete, type PlaceAcceptanceState } from './floors'
import type { BuildingProgress } from './records'

export interface StackFloor {
  isAccepted: boolean
  isForSale: boolean
}

type Stacked = Pick<BuildingProgress, 'AllFloorGuidList' | 'FloorList' | 'FloorCount' | 'FloorForSale'>

/** Returns the floors of a building as they are drawn, topmost first. */
export function buildingDiagramFloors({
  AllFloorGuidList,
  FloorList,
  FloorCount,
  FloorForSale,
}: Stacked): StackFloor[] {
  const accepted = new Set((FloorList ?? []).map(({ FloorID }) => FloorID))
  const forSale = FloorForSale ? FloorCount - FloorForSale : -1
  return (AllFloorGuidList ?? []).map((id, place) => ({ isAccepted: accepted.has(id), isForSale: place === forSale }))
}

/** Counts the floors from the bottom up to the highest accepted one. */
function acceptedHeight({ AllFloorGuidList, FloorList }: Pick<Stacked, 'AllFloorGuidList' | 'FloorList'>): number {
  const places = new Map((AllFloorGuidList ?? []).map((id, place) => [id, place]))
  const known = (FloorList ?? []).filter(({ FloorID }) => places.has(FloorID))
  const highest = sortedByObjIndex(known).at(-1)
  return highest ? places.size - places.get(highest.FloorID)! : 0
}

export const highestAcceptedFloorText = (building: Stacked) =>
  `(${acceptedHeight(building)}/${sumCounts(building.FloorCount)})层`

export const buildingLabel = ({ BuildingName, UnitName }: Pick<BuildingProgress, 'BuildingName' | 'UnitName'>) =>
  UnitName ? `${BuildingName}-${UnitName}单元` : BuildingName

interface DiagramFloor {
  FloorID: string
  FloorName: string
  ObjIndex: number
  /** 1: a standard floor. Other floors get no marks. */
  IsStandrad?: number
}

/** The acceptance status of a process item at a place, as the server sends it. */
export interface SiteStatusRow extends PlaceAcceptanceState {
  ProcessAcceptanceItemID: string
  ProcessAcceptanceItemName: string
  BuildingID: string
  FloorID: string
}

/** A floor in the diagram, with the process items that are complete there but on no higher floor. */
export interface FloorMark extends Pick<DiagramFloor, 'FloorID' | 'FloorName'> {
  /** In rem from the top of the diagram. */
  TopNum: number
  rows: SiteStatusRow[]
}

/** Height of the roof above the floors, in rem. Each floor is 1 rem high. */
export const ROOF_HEIGHT = 2

interface Diagram {
  floors: readonly DiagramFloor[]
  rooms: readonly { FloorID: string; BuildingUnitID: string }[]
  items: readonly { ProcessAcceptanceItemID: string; ProcessAcceptanceType: number }[]
  states: readonly SiteStatusRow[]
}

/**
 * For each process item, marks the highest standard floor on which the item is complete. Each mark is drawn at the
 * height of its floor.
 */
export function createFloorMarks(
  { AllFloorGuidList, BuildingUnitID: unit = NO_ID }: Pick<BuildingProgress, 'AllFloorGuidList' | 'BuildingUnitID'>,
  { floors, rooms, items, states }: Diagram,
): FloorMark[] {
  const standard = floors
    .filter(({ IsStandrad }) => IsStandrad)
    .sort((one, other) => sumCounts(other.ObjIndex) - sumCounts(one.ObjIndex))
  const places = new Map((AllFloorGuidList ?? []).map((id, place) => [id, place]))
  const key = (item: string, floor: string) => `${item} ${floor}`
  const statesByKey = groupBy(states, (state) => key(state.ProcessAcceptanceItemID, state.FloorID))
  const roomsOn = groupBy(
    rooms.filter(({ BuildingUnitID }) => BuildingUnitID === unit),
    ({ FloorID }) => FloorID,
  )
  const marks = standard.map(({ FloorID, FloorName }, rank): FloorMark => ({
    FloorID,
    FloorName,
    TopNum: ROOF_HEIGHT + (places.get(FloorID) ?? rank),
    rows: [],
  }))
  for (const { ProcessAcceptanceItemID: item, ProcessAcceptanceType: type } of items) {
    for (const { FloorID, rows } of marks) {
      const state = acceptanceStateIfFloorComplete(type, statesByKey.get(key(item, FloorID)) ?? [], {
        unit,
        rooms: roomsOn.get(FloorID)?.length ?? 0,
      })
      if (!state) continue
      rows.push(state)
      break
    }
  }
  return marks.filter(({ rows }) => rows.length)
}
