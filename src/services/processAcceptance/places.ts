import { thumbnailAddressOf } from '@/app/objectStorage'
import type { AcceptanceSite } from './records'

/** A chosen building, floor or room. `unitList` is the number of units in its building. */
export interface ChosenAcceptancePlace extends Partial<AcceptanceSite> {
  BuildingName: string
  unitList?: number
}

/** "7#楼-2-902", "8#楼-11层", or the building alone. */
function partText({
  BuildingName,
  UnitName,
  FloorID,
  FloorName,
  RoomID,
  RoomName,
  unitList = 0,
}: ChosenAcceptancePlace): string {
  if (!FloorID) return BuildingName
  const unit = unitList > 1 ? `-${UnitName}` : ''
  return `${BuildingName}${unit}-${RoomID ? RoomName : `${FloorName}层`}`
}

export const positionText = (parts: readonly ChosenAcceptancePlace[]) => parts.map(partText).join('，')

/** The names of places for a list, with "," instead of "，" between them. */
export const placeNamesForList = (PositionStr: string | null | undefined) => (PositionStr ?? '').replaceAll('，', ',')

export const toAcceptanceSite = (part: ChosenAcceptancePlace): AcceptanceSite => ({
  BuildingID: part.BuildingID ?? null,
  BuildingName: part.BuildingName ?? null,
  BuildingUnitID: part.BuildingUnitID ?? null,
  UnitName: part.UnitName ?? null,
  FloorID: part.FloorID ?? null,
  FloorName: part.FloorName ?? null,
  RoomID: part.RoomID ?? null,
  RoomName: part.RoomName ?? null,
  IsDeleted: part.IsDeleted ?? null,
})

/** Address of the small picture for an acceptance in a list. */
export const acceptanceThumbnailAddress = ({ ImgUrl }: { ImgUrl?: string | null }) => thumbnailAddressOf(ImgUrl)
