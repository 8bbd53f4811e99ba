import { isTabRoom, type FloorOrRoom } from '@/services/buildingTabs'
import { groupBy } from '@/utils'
import { acceptanceDrafts } from './form'
import type { ProcessAcceptanceRecord } from './records'

export { idOfFloorOrRoom, isTabRoom, type FloorOrRoom, type PlaceTile, createTileGroups } from '@/services/buildingTabs'

interface Draft {
  IsPass?: boolean | null
  ProcessAcceptanceModel: Pick<ProcessAcceptanceRecord['ProcessAcceptanceModel'], 'ProcessAcceptanceItemID'>
  ProcessAcceptanceSiteList: ProcessAcceptanceRecord['ProcessAcceptanceSiteList']
}

/** Tells for which floors and rooms this phone has drafts of applications, and how many drafts there are. */
export async function readPlacesWithAcceptanceDrafts() {
  const rows: Draft[] = await acceptanceDrafts.find().catch(() => [])
  // Leaves out decisions about applications: they have `IsPass` set.
  const drafts = rows.filter(({ IsPass }) => IsPass === null || IsPass === undefined)
  const byItem = groupBy(drafts, ({ ProcessAcceptanceModel }) => ProcessAcceptanceModel?.ProcessAcceptanceItemID)
  return {
    count: drafts.length,
    has: (item: string | undefined, unit: string, part: FloorOrRoom) =>
      (byItem.get(item ?? '') ?? [])
        .flatMap(({ ProcessAcceptanceSiteList }) => ProcessAcceptanceSiteList ?? [])
        // Floors are compared with their unit, since units share floors. The site of a room may not name its unit.
        .some((site) =>
          isTabRoom(part) ? site.RoomID === part.RoomID : site.FloorID === part.FloorID && site.BuildingUnitID === unit,
        ),
  }
}
