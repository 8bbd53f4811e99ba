import { DBUtils } from '@/db'
import type { BuildingTab, TabFloor, TabRoom } from '@/services/buildingTabs'
import { groupBy } from '@/utils'
import type { ProcessAcceptanceRecord } from './records'

export type Part = TabFloor | TabRoom

/** A tile of the chooser. */
export interface Tile {
  /** Unlike all others, since the units of a building share their floors. */
  key: string
  label: string
  part: Part
}

export interface TileGroup {
  /** The floor, where its rooms are chosen. */
  title?: string
  tiles: Tile[]
}

export const isRoom = (part: Part): part is TabRoom => 'RoomID' in part && Boolean(part.RoomID)
export const idOfPart = (part: Part) => (isRoom(part) ? part.RoomID : part.FloorID)

/** The floors of a tab, or the rooms of each floor that has some. */
export function tilesOf({ BuildingUnitID, floors }: BuildingTab, byRoom: boolean): TileGroup[] {
  const tile = (part: Part, label: string): Tile => ({ key: `${BuildingUnitID} ${idOfPart(part)}`, label, part })
  if (!byRoom) return [{ tiles: floors.map((floor) => tile(floor, `${floor.FloorName}层`)) }]
  return floors.filter(({ children }) => children.length).map((floor) => ({
    title: `${floor.FloorName}层`, tiles: floor.children.map((room) => tile(room, room.RoomName)),
  }))
}

interface AcceptanceDraft {
  IsPass?: boolean | null
  ProcessAcceptanceModel: Pick<ProcessAcceptanceRecord['ProcessAcceptanceModel'], 'ProcessAcceptanceItemID'>
  ProcessAcceptanceSiteList: ProcessAcceptanceRecord['ProcessAcceptanceSiteList']
}

/** The places for which somebody has begun an application on this phone, by process item; and how many applications. */
export async function draftedPlaces() {
  const rows = await DBUtils.sql.select<AcceptanceDraft>('t_local_acceptance').catch(() => [])
  // The others are verdicts.
  const drafts = rows.filter(({ IsPass }) => IsPass === null || IsPass === undefined)
  const byItem = groupBy(drafts, ({ ProcessAcceptanceModel }) => ProcessAcceptanceModel?.ProcessAcceptanceItemID)
  return {
    count: drafts.length,
    has: (item: string | undefined, unit: string, part: Part) => (byItem.get(item ?? '') ?? [])
      .flatMap(({ ProcessAcceptanceSiteList }) => ProcessAcceptanceSiteList ?? [])
      .some((site) => site.BuildingUnitID === unit
        && (isRoom(part) ? site.RoomID === part.RoomID : site.FloorID === part.FloorID)),
  }
}
