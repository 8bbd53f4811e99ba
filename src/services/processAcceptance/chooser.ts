import { isRoom, type Part } from '@/services/buildingTabs'
import { groupBy } from '@/utils'
import { acceptanceDrafts } from './form'
import type { ProcessAcceptanceRecord } from './records'

export { idOfPart, isRoom, type Part, type Tile, tilesOf } from '@/services/buildingTabs'

interface Draft {
  IsPass?: boolean | null
  ProcessAcceptanceModel: Pick<ProcessAcceptanceRecord['ProcessAcceptanceModel'], 'ProcessAcceptanceItemID'>
  ProcessAcceptanceSiteList: ProcessAcceptanceRecord['ProcessAcceptanceSiteList']
}

/** The places for which somebody has begun an application on this phone, by process item; and how many applications. */
export async function draftedPlaces() {
  const rows: Draft[] = await acceptanceDrafts.find().catch(() => [])
  // The others are verdicts.
  const drafts = rows.filter(({ IsPass }) => IsPass === null || IsPass === undefined)
  const byItem = groupBy(drafts, ({ ProcessAcceptanceModel }) => ProcessAcceptanceModel?.ProcessAcceptanceItemID)
  return {
    count: drafts.length,
    has: (item: string | undefined, unit: string, part: Part) =>
      (byItem.get(item ?? '') ?? [])
        .flatMap(({ ProcessAcceptanceSiteList }) => ProcessAcceptanceSiteList ?? [])
        // Units share their floors. A room is in one of them, which it may not name.
        .some((site) =>
          isRoom(part) ? site.RoomID === part.RoomID : site.FloorID === part.FloorID && site.BuildingUnitID === unit,
        ),
  }
}
