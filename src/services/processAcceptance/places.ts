import { thumbnailAddressOf } from '@/app/objectStorage'
import { isRealId, NO_ID } from '@/utils/noId'
import type { AcceptanceSite, ProcessAcceptanceRecord } from './records'
import { isPlaceFreeForAcceptance } from './rules'
import type { AcceptanceSiteStates } from './siteStates'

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

const SEPARATOR = '，'

export const positionText = (parts: readonly ChosenAcceptancePlace[]) => parts.map(partText).join(SEPARATOR)

/** The names of places for a list, with "," instead of "，" between them. */
export const placeNamesForList = (PositionStr: string | null | undefined) =>
  (PositionStr ?? '').replaceAll(SEPARATOR, ',')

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

/**
 * Removes from a new application the places for which others have applied, and returns their names. Changes nothing and
 * returns "" if this concerns all places or none.
 */
export function removeTakenPlaces(
  application: Pick<ProcessAcceptanceRecord, 'ProcessAcceptanceModel' | 'ProcessAcceptanceSiteList'>,
  states: AcceptanceSiteStates,
): string {
  const { ProcessAcceptanceModel: model, ProcessAcceptanceSiteList: sites } = application
  const item = model.ProcessAcceptanceItemID
  const isFree = sites.map(({ RoomID, FloorID, BuildingUnitID }) =>
    isPlaceFreeForAcceptance(
      isRealId(RoomID) ? states.ofRoom(item, RoomID!) : states.ofFloor(item, FloorID ?? '', BuildingUnitID ?? NO_ID),
    ),
  )
  // The names are in the order of the places. They can't be matched if a name contains the separator.
  const names = model.PositionStr.split(SEPARATOR)
  if (!isFree.includes(true) || !isFree.includes(false) || names.length !== sites.length) return ''
  application.ProcessAcceptanceSiteList = sites.filter((_, index) => isFree[index])
  model.PositionStr = names.filter((_, index) => isFree[index]).join(SEPARATOR)
  return names.filter((_, index) => !isFree[index]).join(SEPARATOR)
}

/** Address of the small picture for an acceptance in a list. */
export const acceptanceThumbnailAddress = ({ ImgUrl }: { ImgUrl?: string | null }) => thumbnailAddressOf(ImgUrl)
